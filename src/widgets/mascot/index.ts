import { defineAsyncComponent, h } from 'vue'
import AppPicture from '@/shell/pictures/AppPicture.vue'

const still = () => h(AppPicture, { name: 'mascot' })

/** The moving mascot (`MascotFigure.vue`) for the first screens. It stands still until its movements are there. */
export const MascotFigure = defineAsyncComponent({
  loader: () => import('./MascotFigure.vue'),
  loadingComponent: still,
  errorComponent: still,
  delay: 0,
})
