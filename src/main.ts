/*
 * Starts the app. Routes, navigation guards, touch handling and the phone model are set up first,
 * then the app is mounted. Work that can wait follows in one chain after the first screen is
 * drawn: the other screens are fetched, the login step runs, and pictures left by an earlier run
 * are removed.
 */
import './olderWebViews.ts'
import { createApp } from 'vue'
import { fetchScreens, routes } from './routes.ts'
import { installDirectives } from './shell/directives/index.ts'
import { askForWeek } from '@/shell/records/earlyReminds.ts'
import { loginDecided } from '@/shell/login/startLogin.ts'
import { backNavigationGuard, routeRedirectGuard, unknownAddressGuard } from '@/shell/navigation/guards.ts'
import { detectPhoneModel } from '@/shell/phone/phoneModel.ts'
import App from './shell/root/App.vue'
import './shell/popups/overlay.ts'
import { firstScreenDrawn, installRoutes, router } from '@/shell/navigation/router.ts'
import { localStore } from '@/shell/state/storage.ts'
import { useAppStore } from '@/shell/state/store.ts'
import { dropStrayTaps } from '@/shell/touch/strayTaps.ts'
import { labelSwitches } from '@/shell/touch/switchLabels.ts'
import '@/shell/looks/base.css'

askForWeek()
installRoutes(routes)
router.beforeEach(routeRedirectGuard)
router.beforeEach(backNavigationGuard)
router.beforeEach(unknownAddressGuard)

dropStrayTaps()
labelSwitches()
// Set before mounting, so that components find the model in the store at their first render.
useAppStore().setPhoneModel(detectPhoneModel())

createApp(App).use(router).use(installDirectives).mount('#app')

// Behind the first screen: the user will soon ask for another.
void firstScreenDrawn()
  .then(fetchScreens)
  .then(loginDecided)
  // The last run may have ended before it could.
  .then(async () => {
    // The module is loaded only when the stored key shows that there is something to remove.
    if (localStore.has('publicPictures'))
      await (await import('./widgets/storage/publicPictures.ts')).removePublicPictures()
  })
  .catch(() => {})
