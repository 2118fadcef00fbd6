import { defineComponent, h } from 'vue'
import type { Component, VNode } from 'vue'
import { goBack, router } from '@/shell/navigation/router.ts'
import { useAppStore } from '@/shell/state/store.ts'
import type { Block } from './blocks.ts'
import LegalFrame from './LegalFrame.vue'
import type { Frame } from './LegalFrame.vue'
import LegalText from './LegalText.vue'
import type { Look } from './LegalText.vue'

interface Page extends Frame {
  /** the screen's registered name */
  name: string
  /** loads what the page shows */
  content: () => Promise<() => VNode>
}

const text = (look: Look, load: () => Promise<Block[]>) => async () => {
  const blocks = await load()
  return () => h(LegalText, { blocks, look })
}

const cards = (load: () => Promise<{ default: Component }>) => async () => {
  const { default: list } = await load()
  return () => h(list)
}

/**
 * One step back in the history. A page that a shell opened by its address has none: closing it is then the shell's
 * business. (The home tab would start an account for someone who is still reading what he is to agree to.)
 */
const historyBack = () => router.back()

/** The OpenHarmony shell takes the back step itself; on any other shell nothing happens. */
function goComeback() {
  const { jsObject } = window as { jsObject?: { comeback?: (json: string) => unknown } }
  jsObject?.comeback?.(JSON.stringify({ webAction: 'comeback' }))
}

const policies = () => import('./texts/policies.ts')
const agreements = () => import('./texts/agreements.ts')

/**
 * Every legal page by its route. The titles follow the texts, not the routes: Savorin's two routes are crossed (and
 * one is misspelt), and the shells that open them rely on it.
 */
export const pages = {
  privacyPolicy: {
    name: 'privacyPolicy',
    title: '隐私政策',
    kind: 'pane',
    back: historyBack,
    content: text('policy', async () => {
      const { appPolicy } = await policies()
      return appPolicy({ birthDate: true, listsSdks: !useAppStore().isOpenHarmony })
    }),
  },
  privacyPolicyOpen: {
    name: 'privacyPolicy',
    title: '隐私政策',
    kind: 'pane',
    always: true,
    back: goComeback,
    content: text('policy', async () => (await policies()).appPolicy({ birthDate: false, listsSdks: false })),
  },
  userAgreement: {
    name: 'userAgreement',
    title: '用户协议',
    kind: 'scroll',
    always: true,
    back: goBack,
    content: text('agreement', async () => (await agreements()).appAgreement()),
  },
  sdkExplanation: {
    name: 'sdkExplanation',
    title: '第三方SDK共享清单',
    kind: 'pane',
    always: true,
    back: goBack,
    bottomSpace: '40px',
    content: cards(() => import('./cards/SdkList.vue')),
  },
  personalListExplanation: {
    name: 'personalListExplanation',
    title: '个人信息收集清单',
    kind: 'pane',
    always: true,
    back: goBack,
    bottomSpace: '40px',
    content: cards(() => import('./cards/PersonalDataList.vue')),
  },

  // the maker's other products: their shells open these pages, no control of the app does
  lumetPrivacyPolicy: {
    name: 'lumetPrivacyPolicy',
    title: '隐私政策',
    kind: 'pane',
    back: historyBack,
    bottomSpace: '10vh',
    content: text('policy black', async () => (await import('./texts/lumetPolicy.ts')).lumetPolicy),
  },
  lumetUserAgreement: {
    name: 'lumetUserAgreement',
    title: '用户协议',
    kind: 'scroll',
    back: historyBack,
    content: text('agreement', async () => (await import('./texts/lumetAgreement.ts')).lumetAgreement),
  },
  brellixPrivacyPolicy: {
    name: 'brellixPrivacyPolicy',
    title: '隐私政策',
    kind: 'kitHeader',
    back: historyBack,
    content: text('print', async () => (await policies()).brellixPolicy()),
  },
  savorinPrivacyPolicy: {
    name: 'tarvoUserAgreement',
    title: '用户协议',
    kind: 'scroll',
    always: true,
    content: text('agreement flush', async () => (await agreements()).siblingAgreement('Savorin')),
  },
  tarvoUserAgreement: {
    name: 'tarvoUserAgreement',
    title: '用户协议',
    kind: 'scroll',
    always: true,
    content: text('agreement flush', async () => (await agreements()).siblingAgreement('Tarvo')),
  },
  savorinUserAgreenment: {
    name: 'privacyPolicy',
    title: '隐私政策',
    kind: 'pane',
    back: historyBack,
    bottomSpace: '10vh',
    content: text('policy', async () => (await policies()).siblingPolicy('Savorin', '2022年11月24日')),
  },
  tarvoPrivacyPolicy: {
    name: 'privacyPolicy',
    title: '隐私政策',
    kind: 'pane',
    back: historyBack,
    content: text('policy', async () => (await policies()).siblingPolicy('Tarvo', '2024年12月12日')),
  },
  velkinPrivacyPolicy: {
    name: 'privacyPolicy',
    title: '隐私政策',
    kind: 'pane',
    back: historyBack,
    content: text('policy', async () => (await policies()).siblingPolicy('Velkin', '2022年11月24日')),
  },
} satisfies Record<string, Page>

/** The screen of a legal page, its text already loaded. */
export async function legalScreen(route: keyof typeof pages): Promise<Component> {
  const { name, content, ...frame }: Page = pages[route]
  const draw = await content()
  return defineComponent({ name, setup: () => () => h(LegalFrame, frame, draw) })
}
