/*
 * Lists the shells the sandbox can play and gives a browser identification for each.
 */
import type { ShellName } from '../../src/contract/native.ts'

export const shells: ShellName[] = ['Android', 'IOS', 'HOM', 'OpenHarmony']

/**
 * The Record type makes a missing shell a type error here; the array above has no such check, so a
 * new shell must be added to both.
 */
export const userAgents: Record<ShellName, string> = {
  Android:
    'Mozilla/5.0 (Linux; Android 14; Pixel 8) AppleWebKit/537.36 (KHTML, like Gecko) Version/4.0 Chrome/120.0.0.0 Mobile Safari/537.36',
  IOS: 'Mozilla/5.0 (iPhone; CPU iPhone OS 17_4 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Mobile/15E148',
  // HarmonyOS says "Android" as well: the application has to ask it by `getSystem`.
  HOM: 'Mozilla/5.0 (Linux; Android 12; HarmonyOS; ALN-AL00) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/99.0.0.0 Mobile Safari/537.36',
  OpenHarmony:
    'Mozilla/5.0 (Phone; OpenHarmony 5.0) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/114.0.0.0 Safari/537.36 ArkWeb/4.1 Mobile',
}
