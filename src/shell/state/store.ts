import { reactive } from 'vue'
import type { Id } from '@/contract/core.ts'
import type { PhoneModel } from '@/contract/native.ts'
import { onOtherPerson } from './enterAccount.ts'
import { localStore } from './storage.ts'

export interface RegisterData {
  /** text of the cancel button */
  cancelText: string
  isRegister: boolean
  /** where the visitor wanted to go */
  routePath: string
  /** "interrupt": a limit or an account-only action was reached; "entry": the visitor asks to register */
  mode: 'entry' | 'interrupt'
  /** what the screen wants done once the prompt is closed */
  callback?: () => void
}

const emptyRegisterData = (): RegisterData => ({
  cancelText: '继续创建',
  isRegister: false,
  routePath: '',
  mode: 'entry',
  callback: undefined,
})

/** What the root screen and the screens share for the length of a run. */
export class AppStore {
  phoneModel: PhoneModel | null = localStore.known('phoneModel')
  /** the login state changed */
  refreshField = false
  /** the tab bar may show; off while the keyboard is open */
  isTabbar = true
  registerData = emptyRegisterData()
  /** the registration prompt is open */
  bindTouch = false
  /** rises each time a visitor has bound a phone number */
  bindRefreshTick = 0
  voiceSet = { waterVoice: true, clockVoice: true, ...localStore.readJson('voiceSet') }
  dianZanData = { isDianZanPopup: false, type: 'normal' }

  get isHOM() {
    return this.phoneModel === 'HOM'
  }
  get isOpenHarmony() {
    return this.phoneModel === 'OpenHarmony'
  }
  get isAndroid() {
    return this.phoneModel === 'Android'
  }
  get isIOS() {
    return this.phoneModel === 'IOS'
  }

  setPhoneModel(model: PhoneModel) {
    this.phoneModel = model
    localStore.set('phoneModel', model)
  }
  changeRefreshField(on: boolean) {
    this.refreshField = on
  }
  setIsTabbar(on: boolean) {
    this.isTabbar = on
  }
  setBindTouch(open: boolean) {
    this.bindTouch = open
  }
  setRegisterData(data: Partial<RegisterData>) {
    const given = Object.fromEntries(Object.entries(data).filter(([, value]) => value))
    this.registerData = { ...emptyRegisterData(), ...given }
  }
  setBindRefreshTick() {
    this.bindRefreshTick++
  }
  /** Offers the rating pop-up at most once per installation: any first call uses the offer up. */
  setDianZanData({ isDianZanPopup, type }: { isDianZanPopup: boolean; type?: string }) {
    const offered = localStore.get('isDianZanPopUp')
    this.dianZanData = { isDianZanPopup: isDianZanPopup && !offered, type: type || 'normal' }
    localStore.set('isDianZanPopUp', 'true')
  }
  setWaterVoice(on: boolean) {
    this.setVoiceSet({ waterVoice: on })
  }
  setClockVoice(on: boolean) {
    this.setVoiceSet({ clockVoice: on })
  }
  setVoiceSet(part: Partial<{ waterVoice: boolean; clockVoice: boolean }>) {
    Object.assign(this.voiceSet, part)
    localStore.writeJson('voiceSet', this.voiceSet)
  }
}

const app = reactive(new AppStore())
export const useAppStore = () => app

const common = reactive({
  medicineId: null as Id | null,
  setMedicineId(id: Id | null) {
    this.medicineId = id
  },
})
export const useCommonStore = () => common
onOtherPerson(() => common.setMedicineId(null))
