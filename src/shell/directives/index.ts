import type { App, Directive } from 'vue'
import { btnPermission } from './btnPermission.ts'
import { LongTouch } from './LongTouch.ts'
import { network } from './network.ts'
import { zswipeleft, zswiperight } from './touchGesture.ts'

const directives: Record<string, Directive<any, any>> = { btnPermission, LongTouch, network, zswipeleft, zswiperight }

/** Templates use the directives without an import; `types/components.d.ts` tells the type check about them. */
export const installDirectives = {
  install(app: App) {
    for (const [name, directive] of Object.entries(directives)) app.directive(name, directive)
  },
}
