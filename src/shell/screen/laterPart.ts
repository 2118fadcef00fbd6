import { defineAsyncComponent } from 'vue'
import type { Component } from 'vue'
import { framePainted } from './framePainted.ts'

/**
 * A part of a screen that nobody waits for: it is fetched once the rest is drawn, and where that fails, again until it comes.
 *
 *     const InvitationBox = laterPart(() => import('@/widgets/share/InvitationBox.vue'))
 */
export const laterPart = <Part extends Component>(loader: () => Promise<{ default: Part }>) =>
  defineAsyncComponent({
    loader: () => framePainted().then(loader),
    onError: (_error, retry) => void window.setTimeout(retry, 10_000),
  })
