import { ref } from 'vue'

/** Seconds until an SMS code may be asked for again, from 60 down to 0; the button is back one second after that. */
export function useCodeCountdown() {
  /** the button that sends a code is shown */
  const codeShow = ref(true)
  const count = ref(60)
  let timer: number | undefined

  function stop(): void {
    window.clearInterval(timer)
    timer = undefined
    codeShow.value = true
  }

  /** Does nothing while a count-down runs. */
  function getPhoneCode(): void {
    if (timer !== undefined) return
    count.value = 60
    codeShow.value = false
    timer = window.setInterval(() => {
      if (count.value > 0) count.value--
      else stop()
    }, 1000)
  }

  return { codeShow, count, getPhoneCode, stop }
}
