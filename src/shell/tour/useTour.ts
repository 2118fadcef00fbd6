/*
 * Runs the tour on top of the real screens. The session flag holds the current place: `go` writes
 * it and fires an event, and `sync` reads it back and resets all that belongs to the old step. A
 * frame loop finds the target, decides whether the page itself has led on, and moves light and
 * words along with the target. Buttons, stored records and screen changes all end in `go` too, so
 * a step changes in one way only. The form takes part through `offers.editor`, which may be
 * absent.
 */
import { computed, nextTick, onBeforeUnmount, onMounted, shallowReactive, shallowRef, watch } from 'vue'
import type { Ref } from 'vue'
import { isYes } from '@/contract/core.ts'
import { useVisibleArea } from '../touch/keyboard.ts'
import { today } from '../time/now.ts'
import { onSeenAgain } from '../screen/onSeenAgain.ts'
import { router } from '../navigation/router.ts'
import { sessionFlags } from '../state/storage.ts'
import * as tzAdapterState from '../time/tzAdapterState.ts'
import { findElement, isCovered, isSeen, isWhole, typedIn } from './elements.ts'
import { lightOn, placeBubble, scrollIntoRoom } from './geometry.ts'
import type { Bubble, Light } from './geometry.ts'
import { tourEvent } from './index.ts'
import { offers, told } from './link.ts'
import { formerNames, steps, welcomes } from './steps.ts'
import type { Audience, Step, StepName } from './steps.ts'
import { fillWords } from './words.ts'

/** What is lit alone and has had its tap may lead to a screen that is still on its way, or store something. */
const patience = { untouched: 300, tapped: 3000 }
/** A tap that has led nowhere by then was refused: the page is the user's again, so that he can mend it. */
const soon = 800
const beforeLongTerm = 420
const beforeSecondLook = 400
const betweenChecks = 100

type Place = StepName | 'welcome'

/**
 * A kept name is first translated from its former one, so "photo" resumes at "name". A name that
 * is no step gives undefined, which ends the tour on mounting.
 */
const readPlace = (): Place | undefined => {
  const kept = sessionFlags.get('selfRemindGuideStep') ?? ''
  const stored = formerNames[kept] ?? kept
  return stored === 'welcome' || Object.hasOwn(steps, stored) ? (stored as Place) : undefined
}

function readAudience(): Audience {
  const stored = sessionFlags.get('selfRemindGuideAudience')
  return stored && Object.hasOwn(welcomes, stored) ? (stored as Audience) : 'self'
}

/** Follows the screens with light and words, for as long as a tour runs. */
export function useTour(root: Ref<HTMLElement | null>, words: Ref<HTMLElement | null>) {
  const place = shallowRef(readPlace())
  const audience = shallowRef(readAudience())
  const step = computed<Step | undefined>(() =>
    place.value && place.value !== 'welcome' ? steps[place.value] : undefined,
  )
  const area = useVisibleArea()

  const shown = shallowReactive({
    isHidden: true,
    light: undefined as Light | undefined,
    bubble: undefined as Bubble | undefined,
    /** the page takes no taps but those on the light */
    isHeld: false,
    /** what is lit has had its tap: a second one would meet what has opened */
    isTapped: false,
    canGoOn: false,
    /** the open box that holds the target */
    dialog: undefined as HTMLElement | undefined,
    canAllow: false,
  })

  /** What has happened since this step began. */
  const begin = () => ({ tappedAt: 0, goneAt: 0, foundAt: 0, looks: 0, checkAt: 0 })
  // Times come from `performance.now()`, and 0 means "not yet". `sync` replaces the whole record
  // when the place changes, and a `checkAt` of 0 makes the next frame check at once.
  let stay = begin()
  let target: HTMLElement | undefined

  // The flag has to be written before the event, since `sync` reads it. Events are dispatched
  // synchronously: once mounted, place, `stay` and `target` are already those of the new step when
  // this returns, so callers stop right after it.
  function go(next: StepName | 'over') {
    if (next === 'over') sessionFlags.remove('selfRemindGuideStep', 'selfRemindGuideAudience')
    else sessionFlags.set('selfRemindGuideStep', next)
    window.dispatchEvent(new Event(tourEvent))
  }
  const exit = () => go('over')

  function sync() {
    audience.value = readAudience()
    const next = readPlace()
    if (next === place.value) return
    place.value = next
    stay = begin()
    shown.isTapped = false
    target = undefined
    if (!step.value?.section) offers.editor?.lightSection(undefined)
  }

  // Also true for every tour that is not about a child, which is how those skip the steps with
  // `hasChild`: from "childUser" they go straight to "dose".
  const isForChild = () => {
    const form = offers.editor?.remind()
    return audience.value !== 'child' || (form !== undefined && !isYes(form.isOneself))
  }

  /** Where the tour has to go on from here, whatever the user has tapped. */
  function leadOn(
    { at, elsewhere, screen, hasChild, seen, gone, needs, open }: Step,
    path: string,
  ): StepName | 'over' | undefined {
    // The order counts. Another screen decides first, and without `at` or `elsewhere` the tour
    // just waits there, hidden. What has opened comes before what has gone, because a tap often
    // causes both.
    if (at?.[path]) return at[path]
    if (path !== screen) return elsewhere
    if (hasChild && isForChild()) return hasChild
    if (seen && findElement(seen[0])) return seen[1]
    // A list that closes after a choice has done its work, so a tapped "casePick" does not fall
    // back to "caseWho". A target that is back in time clears the clock.
    if (!gone || target || (needs === 'tap' && stay.tappedAt)) {
      stay.goneAt = 0
      return undefined
    }
    stay.goneAt ||= performance.now()
    // At "childSave" a vanished button leads back after 300 ms, but after 3000 ms if it was
    // tapped, so that a slow answer is not taken for a closed sheet.
    const wait = stay.tappedAt && open === 'target' ? patience.tapped : patience.untouched
    return performance.now() - stay.goneAt > wait ? gone : undefined
  }

  // A pattern is tested on what is typed in the lit field. The one for the phone number also
  // matches an empty text, so that field may be left blank. A step that needs its section must
  // name one.
  function isComplete({ needs, section }: Step): boolean {
    if (needs === 'tap') return stay.tappedAt > 0
    if (needs === 'section') return offers.editor !== undefined && !offers.editor.stepMissing()[section!]
    return !needs || needs.test(typedIn(target))
  }

  let frame = 0
  // The next frame is requested first, so an error in a check does not stop the loop. Measuring
  // runs on each frame to keep the light on a scrolling target; checks run about every 100 ms, or
  // at once when the target is lost.
  function follow(time = performance.now()) {
    frame = requestAnimationFrame(follow)
    const isLost = target && !isSeen(target)
    if (time >= stay.checkAt || isLost) {
      stay.checkAt = time + betweenChecks
      check()
    }
    if (step.value && !shown.isHidden) measure(step.value)
  }

  /** Finds out where the tour has got to. That takes longer than a frame may. */
  function check() {
    const { path, matched } = router.currentRoute.value
    // After a reload the first screen is still on its way.
    if (!matched.length) return
    const present = step.value
    if (!present) {
      const { screen, elsewhere } = welcomes[audience.value]
      if (path !== screen && elsewhere) return go(elsewhere)
      shown.isHidden = path !== screen || isCovered(undefined, root.value)
      return
    }
    // `fill` is handed over because a wanted text may have braces as well: "done" looks for the
    // row with the medicine's name.
    target = findElement(present.target, fill)
    const next = leadOn(present, path)
    if (next) return go(next)
    shown.isHidden = path !== present.screen || isCovered(target, root.value)
    if (shown.isHidden) return
    look(present)
    const isRefused = stay.tappedAt > 0 && performance.now() - stay.tappedAt > soon
    // After a refused tap only steps with "target" let go of the page. Those with "nothing" hold
    // it until they end.
    shown.isHeld = present.open !== 'page' && !(present.open === 'target' && isRefused)
    shown.canGoOn = Boolean(present.next) && isComplete(present)
    shown.canAllow = findElement('.selectBox .confirm')?.textContent?.trim() === '去设置'
    shown.dialog = target?.closest<HTMLElement>('[role="dialog"]') ?? undefined
  }

  let measured = ''
  function measure({ isRound }: Step) {
    const box = target?.getBoundingClientRect()
    const window = { width: innerWidth, height: innerHeight - area.value.keyboard }
    const height = words.value?.offsetHeight || 96
    const lengths = [
      place.value,
      box?.top,
      box?.left,
      box?.width,
      box?.height,
      window.width,
      window.height,
      height,
    ].join()
    // Unchanged lengths end the work here, before styles are read and reactive state is written.
    // The place is among them, so a new step is measured even where its box is the same.
    if (lengths === measured) return
    measured = lengths
    shown.light = box && lightOn(box, parseFloat(getComputedStyle(target!).borderTopLeftRadius), Boolean(isRound))
    shown.bubble = placeBubble(box, window, height)
  }

  /** Brings the target into view: once, and again when the page has settled. */
  function look({ section }: Step) {
    // After a tap nothing scrolls any more, as that could close what the tap has opened. A step
    // with a section waits for the form without using up one of its two looks.
    if (!target || stay.looks === 2 || stay.tappedAt) return
    if (section && !offers.editor) return
    stay.foundAt ||= performance.now()
    if (stay.looks === 1 && performance.now() - stay.foundAt < beforeSecondLook) return
    if (section && !stay.looks) offers.editor!.lightSection(section)
    stay.looks++
    const found = target
    void nextTick(() => showTarget(found, section !== undefined))
  }

  /** Lists close when their page moves: what can be seen stays where it is, but for a whole section. */
  function showTarget(element: HTMLElement, isSection: boolean) {
    const page = element.closest<HTMLElement>('.add-body .content')
    const box = element.getBoundingClientRect()
    if (!isSection && box.bottom <= area.value.height && isWhole(element, root.value)) return
    if (page) {
      const top = scrollIntoRoom(box, page.getBoundingClientRect(), page.scrollTop, words.value?.offsetHeight ?? 0)
      page.scrollTo({ top, behavior: 'smooth' })
    } else {
      element.scrollIntoView({ block: 'center', behavior: 'smooth' })
    }
  }

  let longTermTimer = 0
  // An end date that the user has set stays as it is.
  function setLongTerm() {
    const { editor } = offers
    if (editor && !editor.remind().remindTimeEnd) editor.setLongTerm()
  }
  watch(
    step,
    (present) => {
      // Leaving the step within 420 ms cancels the timer. `next` therefore sets the date itself
      // before it goes on.
      window.clearTimeout(longTermTimer)
      if (present?.setsLongTerm) longTermTimer = window.setTimeout(setLongTerm, beforeLongTerm)
    },
    { immediate: true },
  )

  function start() {
    told.value = {}
    go(welcomes[audience.value].next)
  }
  function next() {
    const present = step.value
    // Asked again here, since `canGoOn` may be as old as the last check.
    if (!present?.next || !isComplete(present)) return
    // The keyboard was for the field that is left behind.
    if (document.activeElement instanceof HTMLInputElement) document.activeElement.blur()
    if (present.setsLongTerm) setLongTerm()
    if (present.taps) findElement(present.taps)?.click()
    go(present.next)
  }
  function back() {
    const present = step.value
    if (!present?.back) return
    if (present.closes) findElement(present.closes)?.click()
    go(present.back)
  }

  // Only the kind that the step waits for leads on: a member stored at "childSave" does not, as
  // the steps of the form wait for "remind".
  watch(told, (records) => {
    const [kind, then] = step.value?.stored ?? []
    if (kind && then && records[kind]) go(then)
  })

  function fill(text: string): string {
    const form = offers.editor?.remind()
    return fillWords(text, {
      form,
      stored: told.value,
      today: today.value,
      tz: tzAdapterState.getState(),
      canAllow: shown.canAllow,
    })
  }
  const text = computed(() => {
    if (!step.value) return ''
    const { words: general, childWords } = step.value
    return fill((audience.value === 'child' && childWords) || general)
  })

  // Listens in the capture phase, so the tap is noted before the page's own handlers can stop it
  // or remove the target.
  const noteTap = ({ target: tapped }: Event) => {
    if (!target?.contains(tapped as Node)) return
    stay.tappedAt = performance.now()
    shown.isTapped = true
  }

  onSeenAgain(() => {
    const { tapsOnReturn } = step.value ?? {}
    if (tapsOnReturn && stay.tappedAt) findElement(tapsOnReturn)?.click()
  })

  // The listener has to be there before the first `go`, which would otherwise change the flag but
  // not the place. Without a place, `exit` also clears an audience that was left behind.
  onMounted(() => {
    window.addEventListener(tourEvent, sync)
    window.addEventListener('click', noteTap, { capture: true })
    const { reloaded } = step.value ?? {}
    if (reloaded) go(reloaded)
    else if (!place.value) exit()
    follow()
  })
  onBeforeUnmount(() => {
    window.removeEventListener(tourEvent, sync)
    window.removeEventListener('click', noteTap, { capture: true })
    cancelAnimationFrame(frame)
    window.clearTimeout(longTermTimer)
    offers.editor?.lightSection(undefined)
  })

  return { step, audience, shown, text, start, next, back, exit }
}
