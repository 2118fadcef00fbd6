/**
 * Web views before Chromium 84 and iOS 14.5 know `gap` in a grid and not in a flex box: icons touch their words there, and
 * buttons each other. They alone fetch this file. It reads the gaps and gives the same room by margins, also to what
 * comes or changes later. Only `::before` and `::after` are out of its reach.
 */

type Styled = HTMLElement | SVGElement
type Margin = 'marginTop' | 'marginRight' | 'marginBottom' | 'marginLeft'
type Side = Margin | 'paddingRight' | 'paddingBottom' | 'flexBasis' | 'maxWidth'

/** What an element has on one side by itself, and what it is given: as one among others, and as a box whose lines break. */
interface Room {
  own: string
  among: number
  around: number
  /** as it stands in its style since then */
  given: string
}
interface Change {
  element: Styled
  side: Side
  as: 'among' | 'around'
  size: number
}

const rooms = new WeakMap<Element, Partial<Record<Side, Room>>>()
const boxes = new WeakSet<Element>()
const isStyled = (node: Node): node is Styled => node instanceof HTMLElement || node instanceof SVGElement
const px = (size: string) => parseFloat(size) || 0

/** What stands in a flex box, in its order; `undefined` for words without an element of their own. */
function itemsOf(box: Element): (Styled | undefined)[] {
  const items: { item?: Styled; order: number }[] = []
  for (const node of box.childNodes) {
    if (node instanceof Text && node.data.trim()) items.push({ order: 0 })
    if (!isStyled(node)) continue
    const { display, position, order } = getComputedStyle(node)
    if (display === 'contents') items.push(...itemsOf(node).map((item) => ({ item, order: 0 })))
    else if (display !== 'none' && position !== 'absolute' && position !== 'fixed')
      items.push({ item: node, order: Number(order) })
  }
  return items.sort((one, other) => one.order - other.order).map(({ item }) => item)
}

function changesIn(box: Styled): Change[] {
  const style = getComputedStyle(box)
  if (style.display === 'contents') return changesIn(box.parentNode as Styled)
  const isFlex = style.display.endsWith('flex')
  const across = isFlex ? px(style.columnGap) : 0
  const below = isFlex ? px(style.rowGap) : 0
  if (across || below) boxes.add(box)
  else if (!boxes.delete(box)) return []

  const isRow = style.flexDirection === 'row'
  const items = itemsOf(box)
  // Words alone can't be given room below them.
  const breaks = style.flexWrap === 'wrap' && items.length > 1 && items.every(Boolean)
  const among = items.flatMap((element, place) => {
    if (!element) return []
    const isFollowed = place < items.length - 1
    const isAfterWords = place > 0 && !items[place - 1]
    const room: [Side, number][] = [
      ['marginRight', breaks || (isRow && isFollowed) ? across : 0],
      ['marginBottom', breaks || (!isRow && isFollowed) ? below : 0],
      ['marginLeft', isRow && isAfterWords ? across : 0],
      ['marginTop', !isRow && isAfterWords ? below : 0],
    ]
    // Where lines break, each has room behind it, the last in a line too. The line is longer by that.
    for (const side of ['flexBasis', 'maxWidth'] as const)
      room.push([side, breaks && getComputedStyle(element)[side].includes('%') ? across : 0])
    return room.map(([side, size]): Change => ({ element, side, as: 'among', size }))
  })
  const around = (['Right', 'Bottom'] as const).flatMap((end): Change[] => {
    const size = breaks ? (end === 'Right' ? across : below) : 0
    const padding = `padding${end}` as const
    const isInside = px(style[padding]) - (rooms.get(box)?.[padding]?.around ?? 0) >= size
    return [
      { element: box, side: padding, as: 'around', size: isInside ? -size : 0 },
      { element: box, side: `margin${end}`, as: 'around', size: isInside ? 0 : -size },
    ]
  })
  return [...among, ...around]
}

/** The size of a side with so much room in rem, or what a part of the line measures once the line is longer by that. */
const sized = (side: Side, own: string, room: number) =>
  side === 'flexBasis' || side === 'maxWidth'
    ? `calc(${own.replace(/([\d.]+)%/g, (part, percent) => `(${part} - ${(percent / 100) * room}rem)`)})`
    : `calc(${own} + ${room}rem)`

/** Reads all before the first change: after one, the browser would work out the styles anew for each reading. */
function giveRoom(changed: Set<Styled>): void {
  const letter = px(getComputedStyle(document.documentElement).fontSize)
  const changes = [...changed].flatMap(changesIn).flatMap((change) => {
    const { element, side, as, size } = change
    const known = rooms.get(element)?.[side]
    if (known) return { ...change, room: known }
    const own = size ? getComputedStyle(element)[side] : ''
    // Its own margin gives room enough. If it takes all that is free, another would end that; the browser doesn't tell.
    if (!size || (as === 'among' && side.startsWith('margin') && px(own) > 0)) return []
    return { ...change, room: { own, among: 0, around: 0, given: '' } }
  })
  for (const { element, side, as, size, room } of changes) {
    const sides = rooms.get(element) ?? {}
    rooms.set(element, sides)
    const now = (sides[side] ??= room)
    if (now[as] === size) continue
    now[as] = size
    const sum = now.among + now.around
    element.style[side] = sum ? sized(side, now.own, sum / letter) : ''
    now.given = element.style[side]
  }
}

function takeBack(element: Styled): void {
  for (const side in rooms.get(element)) element.style[side as Side] = ''
  rooms.delete(element)
}

/** Classes of a movement change no gap. */
const lasting = (names: string | null) => names?.replace(/\S+-(enter|leave|move)(-\w+)?(?!\S)/g, '').trim()
const displayIn = (style: string | null) => /display: *\w+/.exec(style ?? '')?.[0]

function isAsBefore({ target, attributeName, oldValue }: MutationRecord): boolean {
  const element = target as Styled
  const value = element.getAttribute(attributeName!)
  // The body only learns that a sheet lies over the page.
  if (attributeName === 'class') return element === document.body || lasting(value) === lasting(oldValue)
  const isKept = Object.entries(rooms.get(element) ?? {}).every(
    ([side, { given }]) => element.style[side as Side] === given,
  )
  return attributeName === 'style' && isKept && displayIn(value) === displayIn(oldValue)
}

function within(element: Element): Styled[] {
  const all = [element, ...element.getElementsByTagName('*')]
  return all.filter((each): each is HTMLElement => each instanceof HTMLElement && each.childNodes.length > 1)
}

function follow(changes: MutationRecord[]): void {
  const changed = new Set<Styled>()
  const add = (element: Node | null) => element && isStyled(element) && changed.add(element)
  for (const change of changes) {
    const { type, target, attributeName, addedNodes } = change
    if (target.parentNode instanceof SVGElement) continue
    if (type === 'childList') add(target)
    else if (type === 'characterData') add(target.parentNode)
    else if (!isAsBefore(change)) {
      takeBack(target as Styled)
      add(target.parentNode)
      add(target)
      if (attributeName === 'class') within(target as Element).forEach(add)
    }
    for (const node of addedNodes) {
      if (!isStyled(node)) continue
      takeBack(node)
      within(node).forEach(add)
    }
  }
  giveRoom(changed)
  // What it has changed itself.
  watcher.takeRecords()
}
const watcher = new MutationObserver(follow)

export function keepFlexGaps(): void {
  watcher.observe(document.body, {
    subtree: true,
    childList: true,
    characterData: true,
    attributeOldValue: true,
    attributeFilter: ['class', 'style', 'hidden'],
  })
  giveRoom(new Set(within(document.body)))
  watcher.takeRecords()
}
