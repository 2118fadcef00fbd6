import { laterPart } from '@/shell/screen/laterPart.ts'

/** What the cards need some time after the start: one definition for all of them. */
export const CompleteOverlay = laterPart(() => import('./CompleteOverlay.vue'))
