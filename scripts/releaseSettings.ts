import fs from 'node:fs'
import type { Plugin } from 'vite'
import { buildsApp } from './startPieces.ts'

type Settings = Record<string, string | undefined>

/** Their samples are good for any deployment. */
const goodForAll = ['VITE_SMS_SIGNATURE', 'VITE_SMS_SAMPLE_NAME', 'VITE_PUBLIC_ACCOUNT', 'VITE_APP_LINK_IOS']
/** Empty, they take away what they name. */
const removable = /^VITE_(PRESS_BADGE|PAGE_\w+|WEBSITE|PUBLIC_ACCOUNT|LEGAL_NOTICE|REGISTRATION\w*)$/

const isAddress = (value: string) => URL.canParse(value)
const forms: Record<string, { test: (value: string) => boolean; form: string }> = {
  VITE_API_BASE: {
    test: (value) => !value || (/^https?:/.test(value) && isAddress(value) && !/\/api\/?$/.test(value)),
    form: 'a web address without "/api" at its end',
  },
  VITE_FALLBACK_TOKEN: { test: (value) => /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i.test(value), form: 'a UUID' },
  VITE_OBJECT_STORE: {
    test: (value) => /^(\/|https?:\/\/).*\{Bucket\}/.test(value),
    form: 'an address with {Bucket} in it',
  },
  VITE_COMMUNITY_HOST: {
    test: (value) => !value || (/^[a-z\d]/i.test(value) && !value.includes('://') && isAddress(`https://${value}`)),
    form: 'a host without "https://"',
  },
  VITE_COMMUNITY_CDN: {
    test: (value) => !value || (/^https?:\/\//.test(value) && isAddress(value)),
    form: 'a web address with "https://"',
  },
  VITE_PASSWORD_KEY: { test: (value) => Buffer.byteLength(value) === 16, form: '16 plain characters' },
  VITE_USER_BUCKET: { test: (value) => /^[a-z\d-]+-\d+$/.test(value), form: 'a name that ends in a number' },
}
forms.VITE_PASSWORD_IV = forms.VITE_PASSWORD_KEY!
forms.VITE_COMMUNITY_BUCKET = forms.VITE_USER_BUCKET!

/** What a value must look like that doesn't. A sample shows the form of most. */
function missedForm(name: string, value: string, sample: string): string | undefined {
  const known = forms[name]
  if (known) return known.test(value) ? undefined : known.form
  if (!sample || (!value && removable.test(name))) return undefined
  if (!value) return 'not empty'
  if (sample.includes('://')) return isAddress(value) ? undefined : 'an address with https:// or the like'
  if (sample.includes('@')) return /^\S+@\S+$/.test(value) ? undefined : 'an e-mail address'
  return undefined
}

/** What is wrong with the settings of a deployment, and which of them were forgotten. */
export function checkSettings(settings: Settings, samples: Settings): { wrong: string[]; forgotten: string[] } {
  const wrong: string[] = []
  const forgotten: string[] = []
  for (const [name, sample = ''] of Object.entries(samples)) {
    const value = settings[name]?.trim() ?? sample
    const form = missedForm(name, value, sample)
    // Never the value: the log of a build is read by many.
    if (form) wrong.push(`${name} must be ${form}`)
    else if (sample && value === sample && !goodForAll.includes(name)) forgotten.push(name)
  }
  return { wrong, forgotten }
}

export const readSamples = (): Settings =>
  Object.fromEntries(
    [...fs.readFileSync('.env.example', 'utf8').matchAll(/^(VITE_\w+)=(.*)$/gm)].map(([, name, value]) => [
      name,
      value,
    ]),
  )

/**
 * Only a release has the settings of a deployment. With them, whoever tries something out at home, and every test, would
 * write into the records of real people.
 */
export function releaseSettings(): Plugin[] {
  let reminder = ''
  return [
    {
      name: 'no-release-settings',
      config({ envDir }, { command }) {
        if (command === 'build' && envDir !== false) return undefined
        // A machine that publishes may have them in its environment, and tests beforehand.
        for (const name of Object.keys(process.env)) if (name.startsWith('VITE_')) delete process.env[name]
        return { envDir: false }
      },
    },
    {
      name: 'release-settings',
      apply: buildsApp,
      configResolved({ env, envDir }) {
        if (envDir === false) return
        const { wrong, forgotten } = checkSettings(env, readSamples())
        if (wrong.length) throw new Error(`Settings (see .env.example):\n  ${wrong.join('\n  ')}`)
        if (forgotten.length)
          reminder = `Settings that still have their sample value (see .env.example):\n  ${forgotten.join('\n  ')}`
      },
      // Behind the hundreds of files that a build lists.
      closeBundle() {
        if (reminder) this.environment.logger.warn(`\n${reminder}`)
      },
    },
  ]
}
