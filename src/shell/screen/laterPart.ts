import { defineAsyncComponent } from 'vue'
import type { Component } from 'vue'

/**
 * A part of a screen that nobody waits for: it is fetched beside the rest, and where that fails, again until it comes.
 *
 *     const InvitationBox = laterPart(() => import('@/widgets/share/InvitationBox.vue'))
 */
export const laterPart = <Part extends Component>(loader: () => Promise<{ default: Part }>) =>
  defineAsyncComponent({ loader, onError: (_error, retry) => void window.setTimeout(retry, 10_000) })
