import { createPinia, defineStore } from 'pinia'
import { createApp, h } from 'vue'
import { createRouter, createWebHashHistory, RouterView } from 'vue-router'

/** The stack with nothing on it: router, store, and one blank screen with a widget of the kit. */
const useStore = defineStore('app', { state: () => ({}) })
const router = createRouter({
  history: createWebHashHistory(),
  routes: [{ path: '/', component: () => import('./BlankScreen.vue') }],
})
createApp({ setup: () => (useStore(), () => h(RouterView)) })
  .use(createPinia())
  .use(router)
  .mount('#app')
