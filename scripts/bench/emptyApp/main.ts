import { createApp, h } from 'vue'
import { createRouter, createWebHashHistory, RouterView } from 'vue-router'

/** The stack with nothing on it: the router, and one blank screen with a widget of the kit. */
const router = createRouter({
  history: createWebHashHistory(),
  routes: [{ path: '/', component: () => import('./BlankScreen.vue') }],
})
createApp({ render: () => h(RouterView) })
  .use(router)
  .mount('#app')
