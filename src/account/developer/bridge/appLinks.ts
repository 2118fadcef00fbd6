import { settings } from '@/settings.ts'

/** How the installed app is opened from a browser: the links to try one after another, and the store page after `delay` ms. */
export function appLinksFor(agent: string): { links: string[]; store: string; delay: number } {
  const { appLinks, storePages } = settings
  if (/iPhone|iPad|Mac|\(i[^;]+;( U;)? CPU.+Mac OS X/.test(agent))
    return { links: [appLinks.ios], store: storePages.ios, delay: 3000 }
  if (agent.includes('HarmonyOS')) {
    return {
      links: [appLinks.harmonyService, appLinks.harmony, appLinks.android],
      store: storePages.harmony,
      delay: 500,
    }
  }
  return { links: [appLinks.android], store: storePages.android, delay: 500 }
}

let timer: number | undefined

/** Opens the app, or its page in the store where nothing has taken the browser away by then. */
export function openInstalledApp(open = (address: string) => void (location.href = address)): void {
  const { links, store, delay } = appLinksFor(navigator.userAgent)
  links.forEach((link, turn) => (turn ? window.setTimeout(open, turn, link) : open(link)))
  window.clearTimeout(timer)
  timer = window.setTimeout(open, delay, store)
  document.addEventListener('visibilitychange', () => window.clearTimeout(timer), { once: true })
}
