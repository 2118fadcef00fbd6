/*
 * Tests the settings of a deployment from two sides: what the settings module makes of an
 * environment, and what checkSettings says of plain objects. Both use the samples that are read
 * once from .env.example.
 */
import { expect, it, vi } from 'vitest'
import { checkSettings, readSamples } from './releaseSettings.ts'

const samples = readSamples()

async function settingsWith(env: Record<string, string | undefined>) {
  // Without the reset, the second import in a test would get the module, and so the settings, of
  // the first.
  vi.resetModules()
  for (const [name, value] of Object.entries(env)) vi.stubEnv(name, value)
  const { settings } = await import('../src/settings.ts')
  vi.unstubAllEnvs()
  return settings
}

it('says what a setting is that was left out', async () => {
  expect(await settingsWith({})).toEqual(await settingsWith(samples))
})

it('takes an empty one for a wish', async () => {
  const settings = await settingsWith({ VITE_PRESS_BADGE: '', VITE_PAGE_IBUPROFEN: '' })
  expect([settings.pressBadge, settings.ingredientPages.ibuprofen]).toEqual(['', ''])
})

it('names what was forgotten', () => {
  // An empty value never counts as forgotten, whatever its sample: only one that equals a sample
  // with something in it does.
  const { forgotten } = checkSettings({ VITE_MAKER_NAME: '康宁有限公司', VITE_PRESS_BADGE: '' }, samples)
  expect(forgotten).toEqual(expect.arrayContaining(['VITE_INVITE_BASE', 'VITE_MAKER_EMAIL', 'VITE_PASSWORD_KEY']))
  for (const name of ['VITE_MAKER_NAME', 'VITE_PRESS_BADGE', 'VITE_API_BASE']) expect(forgotten).not.toContain(name)
  expect(checkSettings({}, samples).wrong).toEqual([])
})

it.each([
  ['VITE_PASSWORD_KEY', 'short'],
  ['VITE_FALLBACK_TOKEN', ''],
  ['VITE_API_BASE', 'https://backend.example/api'],
  ['VITE_API_BASE', 'backend.example'],
  ['VITE_USER_BUCKET', 'pictures'],
  ['VITE_COMMUNITY_CDN', 'cdn.example'],
  ['VITE_COMMUNITY_HOST', 'https://pictures.example'],
  ['VITE_INVITE_BASE', 'invite.example'],
  ['VITE_MAKER_NAME', ''],
  ['VITE_MAKER_EMAIL', 'maker.example'],
])('refuses %s=%s', (name, value) => {
  // All other names fall back to their samples, so a single complaint also shows that each sample
  // passes its own check.
  const { wrong } = checkSettings({ [name]: value }, samples)
  expect(wrong).toEqual([expect.stringContaining(name)])
})
