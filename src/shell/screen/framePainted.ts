/**
 * Resolves once the page has drawn what it has: for work that must not hold up what the user waits for.
 * A page in the background draws nothing: there, a while will do. It is longer than a slow phone takes for a frame.
 */
export const framePainted = (): Promise<void> =>
  new Promise((resolve) => {
    window.requestAnimationFrame(() => window.setTimeout(resolve))
    window.setTimeout(resolve, 1000)
  })
