/**
 * Lets the screen go on, and take a touch, in the middle of long work. A timer would wait for seconds on a page that is not
 * shown.
 */
export const breathe = (): Promise<void> =>
  new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel()
    port1.addEventListener('message', () => {
      port1.close()
      resolve()
    })
    port1.start()
    port2.postMessage(0)
  })
