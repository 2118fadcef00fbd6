import { settings } from '@/settings.ts'

/** The content of a data address ("data:image/png;base64,…") with its media type. */
export function base64ToBlob(address: string): Blob {
  const [head = '', content = ''] = address.split(',')
  const type = /^data:([^;]*)/.exec(head)?.[1] ?? ''
  const text = atob(content)
  const bytes = new Uint8Array(text.length)
  // A photo has millions of bytes: a function for each holds up the screen.
  for (let at = 0; at < text.length; at++) bytes[at] = text.charCodeAt(at)
  return new Blob([bytes], { type })
}

/** The public address of a picture that the community store has taken: its CDN serves it. */
export function formatReplace(address: string): string {
  return address.replace(settings.communityHost, settings.communityCdn)
}
