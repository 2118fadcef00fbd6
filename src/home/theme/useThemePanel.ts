/*
 * Applies every choice in the look panel at once and can put the former look back. Each setter
 * passes its part to change, which saves the whole look, takes over what the save functions return
 * and reports through onChange. A snapshot taken at each opening is what cancelling saves again;
 * confirming needs no call here, because everything is stored already.
 */
import { computed, reactive, ref, watch } from 'vue'
import {
  clockToMinutes,
  listAccents,
  listSkins,
  minutesToClock,
  readDarkAutoRange,
  readDisplayModes,
  readFoldClocked,
  readHeaderText,
  readSkinAccent,
  saveDarkAutoRange,
  saveDisplayModes,
  saveFoldClocked,
  saveHeaderText,
  saveSkinAccent,
} from '@/shell/looks/themeSettings.ts'
import type { AccentId, DisplayMode, SkinId } from '@/shell/looks/themeSettings.ts'

const read = () => ({
  ...readSkinAccent(),
  displayModes: readDisplayModes(),
  headerText: readHeaderText(),
  foldClocked: readFoldClocked(),
  darkAutoRange: readDarkAutoRange(),
})
type Look = ReturnType<typeof read>

/**
 * Returns the values handed back by the save functions, so the panel shows what they made of a
 * choice rather than the raw input.
 */
const save = (look: Look): Look => ({
  ...saveSkinAccent(look.skin, look.accent),
  displayModes: saveDisplayModes(look.displayModes),
  headerText: saveHeaderText(look.headerText),
  foldClocked: saveFoldClocked(look.foldClocked),
  darkAutoRange: saveDarkAutoRange(look.darkAutoRange),
})

/**
 * The user's choices for his look, stored and shown with every tap. Whoever leaves the panel without "完成" has what he
 * had before.
 */
export function useThemePanel(isOpen: () => boolean, onChange: () => void) {
  const look = reactive(read())
  let themeSnapshot = read()
  const darkAutoEditing = ref(false)

  watch(
    isOpen,
    (isOpening) => {
      if (!isOpening) return
      darkAutoEditing.value = false
      // A new snapshot for each opening, or cancelling would go back past choices confirmed
      // earlier. The copy into look is shallow: both share the inner objects, so setters must
      // replace displayModes and darkAutoRange and never write into them.
      themeSnapshot = read()
      Object.assign(look, themeSnapshot)
    },
    { immediate: true },
  )

  function change(part: Partial<Look>): void {
    Object.assign(look, save({ ...look, ...part }))
    onChange()
  }

  const setHomeSkin = (skin: SkinId) => change({ skin })
  const setHomeAccent = (accent: AccentId) => change({ accent })
  // Each skin has a mode of its own; the others keep theirs.
  const setDisplayMode = (mode: DisplayMode) => change({ displayModes: { ...look.displayModes, [look.skin]: mode } })
  const setFoldClocked = (foldClocked: boolean) => change({ foldClocked })
  const applyHeaderText = (headerText: string) => change({ headerText })

  /** A field without a time leaves its bound. */
  const setDarkAutoBound = (bound: 'start' | 'end', time: string) =>
    change({ darkAutoRange: { ...look.darkAutoRange, [bound]: clockToMinutes(time, look.darkAutoRange[bound]) } })

  /** A range that was finished stays, whatever becomes of the other choices. */
  function toggleDarkAutoEdit(): void {
    // Runs only when an edit ends, since the flag is still true then. Start 19:00 finished this
    // way puts 1140 into the snapshot and survives a cancel; a bound changed in an edit still open
    // does not.
    if (darkAutoEditing.value) themeSnapshot.darkAutoRange = look.darkAutoRange
    darkAutoEditing.value = !darkAutoEditing.value
  }

  // The snapshot holds every field, so nothing of the present look remains, and onChange is told
  // as with any other choice.
  const cancelThemePanel = () => change(themeSnapshot)

  return reactive({
    look,
    darkAutoEditing,
    skinOptions: listSkins(),
    currentAccents: computed(() => listAccents(look.skin)),
    homeDisplayMode: computed(() => look.displayModes[look.skin]),
    darkAutoStartText: computed(() => minutesToClock(look.darkAutoRange.start)),
    darkAutoEndText: computed(() => minutesToClock(look.darkAutoRange.end)),
    setHomeSkin,
    setHomeAccent,
    setDisplayMode,
    setFoldClocked,
    applyHeaderText,
    setDarkAutoBound,
    toggleDarkAutoEdit,
    cancelThemePanel,
  })
}
