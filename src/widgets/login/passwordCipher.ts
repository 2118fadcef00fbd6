import { cbc } from '@noble/ciphers/aes.js'
import { settings } from '@/settings.ts'

/**
 * How this device keeps the passwords that it remembers: AES-CBC with the deployment's key and initialisation vector,
 * filled up with zero bytes, in Base64. Entries of earlier versions have the same form.
 */
const bytesOf = (text: string) => new TextEncoder().encode(text)
const cipher = () => cbc(bytesOf(settings.passwordKey), bytesOf(settings.passwordIv), { disablePadding: true })

export function encipher(text: string): string {
  const plain = bytesOf(text)
  const filled = new Uint8Array(Math.ceil(plain.length / 16) * 16)
  filled.set(plain)
  return btoa(String.fromCharCode(...cipher().encrypt(filled)))
}

/** Throws for a text that `encipher` did not make. */
export function decipher(text: string): string {
  const filled = cipher().decrypt(Uint8Array.from(atob(text), (character) => character.charCodeAt(0)))
  let end = filled.length
  while (end && !filled[end - 1]) end--
  return new TextDecoder('utf-8', { fatal: true }).decode(filled.subarray(0, end))
}
