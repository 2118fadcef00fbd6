import { createPinia, defineStore } from 'pinia'
import { createApp, h } from 'vue'
import { createRouter, createWebHashHistory, RouterView } from 'vue-router'
import { showToast } from 'vant/es/toast'
import 'vant/es/toast/style/index'

/** The stack with nothing on it: router, store, widget kit and one blank screen. */
const useStore = defineStore('app', { state: () => ({ showToast }) })
const router = createRouter({
  history: createWebHashHistory(),
  routes: [{ path: '/', component: () => import('./BlankScreen.vue') }],
})
createApp({ setup: () => (useStore(), () => h(RouterView)) })
  .use(createPinia())
  .use(router)
  .mount('#app')
