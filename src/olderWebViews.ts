/** What the web views of phones from before 2022 lack: iOS before 15.4, and Chromium before 93. */
const missing = (owner: object, name: string, value: unknown) =>
  name in owner || Object.defineProperty(owner, name, { value, configurable: true, writable: true })

function at(this: ArrayLike<unknown>, place: number) {
  const from = Math.trunc(place) || 0
  return this[from < 0 ? this.length + from : from]
}
for (const owner of [Array, String, Object.getPrototypeOf(Int8Array)]) missing(owner.prototype, 'at', at)
missing(Array.prototype, 'findLast', function (this: unknown[], test: (...of: unknown[]) => unknown, self?: unknown) {
  for (let place = this.length - 1; place >= 0; place--)
    if (test.call(self, this[place], place, this)) return this[place]
})
missing(String.prototype, 'replaceAll', function (this: string, what: string | RegExp, by: string) {
  return this.replace(
    typeof what === 'string' ? new RegExp(what.replace(/[.*+?^${}()|[\]\\]/g, '\\$&'), 'g') : what,
    by,
  )
})
missing(Object, 'hasOwn', (owner: object, key: PropertyKey) => Object.prototype.hasOwnProperty.call(owner, key))

// While a form is saved it is `inert`, and so is what lies behind a box: no keyboard types on in it, no ear finds it.
if (!('inert' in HTMLElement.prototype)) {
  const hidden = new WeakSet<Element>()
  new MutationObserver((changes, observer) => {
    const { activeElement } = document
    for (const element of new Set(changes.map(({ target }) => target as HTMLElement))) {
      const isInert = (element.getAttribute('inert') ?? 'false') !== 'false'
      if (isInert && element.contains(activeElement)) (activeElement as HTMLElement).blur()
      if (isInert && !element.hasAttribute('aria-hidden')) {
        element.setAttribute('aria-hidden', 'true')
        hidden.add(element)
        // A screen that is kept alive may have left the page by the time it is no longer inert.
        observer.observe(element, { attributeFilter: ['inert'] })
      } else if (!isInert && hidden.delete(element)) element.removeAttribute('aria-hidden')
    }
  }).observe(document, { subtree: true, attributeFilter: ['inert'] })
}

// It came with Chromium 84 and iOS 14.5, as `gap` in flex boxes did, for which no page can ask.
if (!('WeakRef' in window)) void import('./shell/looks/flexGaps.ts').then(({ keepFlexGaps }) => keepFlexGaps())
