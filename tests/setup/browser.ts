import { beforeEach } from 'vitest'
import '@/shell/base.css'

// Parallel files share one browser profile: each test starts with an empty one.
beforeEach(() => {
  localStorage.clear()
  sessionStorage.clear()
})
