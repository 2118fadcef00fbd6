import create from 'dompurify'
import type { Config } from 'dompurify'
import { bucketAddress, settings } from '@/settings.ts'
import { openWebview } from '../phone/nativeBridge.ts'
import { currentPhoneModel } from '../phone/phoneModel.ts'

/**
 * The rules of the one sanitiser. It keeps what the note editor writes: paragraphs, lists, bold, colours, line breaks,
 * and mentions with their data attributes. Screens use it through `sanitise.ts`, which loads it when it is first
 * needed; only what loads on demand itself imports it directly.
 */
const config: Config = {
  USE_PROFILES: { html: true },
  // The styles of our own components go by data attributes too: only those of mentions stay.
  ALLOW_DATA_ATTR: false,
  ADD_ATTR: ['contenteditable', 'target', 'data-id', 'data-value', 'data-denotation-char'],
  // A note can't ask for input, play or move by itself, nor dress or name parts of our own pages.
  FORBID_TAGS: [
    'style',
    'form',
    'input',
    'button',
    'select',
    'textarea',
    'dialog',
    'audio',
    'video',
    'marquee',
    'map',
    'area',
  ],
  FORBID_ATTR: ['id', 'name', 'width', 'height', 'align', 'background', 'srcset'],
}

/** None that could reach beyond the place of the note: a size or a margin can lay a link over the whole page. */
const keptStyles = /^(color|background-color|font-(weight|style)|text-(align|decoration-line))$/
const keptClasses = /^mention/
const keptLinks = /^(https?:|mailto:|tel:)/i

/**
 * No link in a text leads into the application itself: it could log somebody else in, or open a filled-in form. An
 * invitation does, and asks.
 */
function leadsHere(address: string): boolean {
  if (address.startsWith(`${settings.inviteBase}/#/invite/`)) return false
  try {
    const { origin, pathname } = new URL(address)
    return origin === location.origin && pathname.startsWith(location.pathname.replace(/[^/]*$/, ''))
  } catch {
    return true
  }
}

/**
 * Pictures come from our own hosts, or with the text itself. Any other host would learn who reads the text, and when.
 */
const pictureHosts = new Set(
  [
    location.origin,
    settings.apiBase,
    settings.communityCdn,
    `https://${settings.communityHost}`,
    bucketAddress(settings.communityBucket, settings.communityBucketRegion),
    bucketAddress(settings.userBucket, settings.userBucketRegion),
  ]
    .filter(Boolean)
    .map((address) => new URL(address, location.origin).host),
)

function isOwnPicture(address: string | null): boolean {
  if (!address) return false
  if (/^(data:image\/|blob:)/i.test(address)) return true
  try {
    return pictureHosts.has(new URL(address, location.href).host)
  } catch {
    return false
  }
}

const purifier = create(window)
purifier.addHook('afterSanitizeAttributes', (element) => {
  if (element.hasAttribute('contenteditable')) element.setAttribute('contenteditable', 'false')
  if (element.hasAttribute('class')) {
    element.className = [...element.classList].filter((name) => keptClasses.test(name)).join(' ')
  }
  if (element.hasAttribute('style')) {
    const { style } = element as HTMLElement
    for (const property of Array.from(style)) if (!keptStyles.test(property)) style.removeProperty(property)
  }
  if (element.tagName === 'IMG' && !isOwnPicture(element.getAttribute('src'))) element.remove()
  if (element.tagName === 'A') {
    const address = element.getAttribute('href')?.trim() ?? ''
    if (!keptLinks.test(address) || leadsHere(address)) element.removeAttribute('href')
    element.setAttribute('target', '_blank')
    element.setAttribute('rel', 'noopener noreferrer')
  }
})

export const purify = (html: string): string => purifier.sanitize(html, config)

/** A shell would show the page of a link in the place of the application, without a way back. */
window.addEventListener('click', (event) => {
  const link =
    event.target instanceof Element &&
    event.target.closest<HTMLAnchorElement>('a[href^="http" i][rel="noopener noreferrer"]')
  if (!link || !currentPhoneModel() || currentPhoneModel() === 'unKnow') return
  event.preventDefault()
  openWebview(link.href)
})
