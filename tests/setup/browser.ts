import { beforeEach } from 'vitest'
import { config } from 'vitest-browser-vue'
import { installDirectives } from '@/shell/directives/index.ts'
import '@/shell/base.css'

config.global.plugins.push(installDirectives)

// Parallel files share one browser profile: each test starts with an empty one.
beforeEach(() => {
  localStorage.clear()
  sessionStorage.clear()
})
