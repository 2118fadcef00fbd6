/** Two functions that the editor's library calls, and that the web views of phones from before 2022 lack. */
const missing = (owner: object, name: string, value: unknown) =>
  name in owner || Object.defineProperty(owner, name, { value, configurable: true, writable: true })

missing(Object, 'hasOwn', (owner: object, key: PropertyKey) => Object.prototype.hasOwnProperty.call(owner, key))
missing(Array.prototype, 'findLast', function (this: unknown[], test: (item: unknown) => boolean) {
  return [...this].reverse().find((item) => test(item))
})
