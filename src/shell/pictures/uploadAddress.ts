import { settings } from '@/settings.ts'

/** The content of a data address ("data:image/png;base64,…") with its media type. */
export function base64ToBlob(address: string): Blob {
  const [head = '', content = ''] = address.split(',')
  const type = /^data:([^;]*)/.exec(head)?.[1] ?? ''
  return new Blob([Uint8Array.from(atob(content), (char) => char.charCodeAt(0))], { type })
}

/** The public address of a picture that the community store has taken: its CDN serves it. */
export function formatReplace(address: string): string {
  return address.replace(settings.communityHost, settings.communityCdn)
}
