import { localStore } from '../state/storage.ts'

/** The enciphered password that is remembered for a phone number; empty without one. */
export function getPassword(phone: string): string {
  const accounts = localStore.readJson('userList')
  return (Array.isArray(accounts) && accounts.find((account) => account?.phone === phone)?.password) || ''
}
