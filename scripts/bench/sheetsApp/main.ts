import { createApp, h, shallowRef } from 'vue'
import type { Component } from 'vue'
import { installDirectives } from '@/shell/directives/index.ts'
import { router } from '@/shell/router.ts'
import { pinia } from '@/shell/store.ts'
import ChestSheet from '@/remindEditor/sheets/ChestSheet.vue'
import FrequencySheet from '@/remindEditor/sheets/FrequencySheet.vue'
import RemindHelpSheet from '@/remindEditor/sheets/RemindHelpSheet.vue'
import SettingDose from '@/remindEditor/sheets/SettingDose.vue'
import TakeCountPicker from '@/remindEditor/sheets/TakeCountPicker.vue'
import AiChat from '@/widgets/chat/AiChat.vue'
import ExcessSelectionDialog from '@/widgets/medicine/ExcessSelectionDialog.vue'
import { medicineCategoryLists } from '@/widgets/medicine/medicineCategoryLists.ts'
import MedicinePrinciple from '@/widgets/medicine/MedicinePrinciple.vue'
import AddMember from '@/widgets/member/AddMember.vue'
import OperateMove from '@/widgets/move/OperateMove.vue'
import DateTimeSheet from '@/widgets/pickers/DateTimeSheet.vue'
import TimeKeypad from '@/widgets/pickers/TimeKeypad.vue'
import SelectionBox from '@/widgets/popups/SelectionBox.vue'
import IdentPopup from '@/widgets/recognition/IdentPopup.vue'
import SharePatientRemind from '@/widgets/share/SharePatientRemind.vue'
import '@/shell/base.css'

const medicines = Array.from({ length: 200 }, (_, id) => ({ id, medicineName: `药品${id}`, medicineChestId: 0 }))

/** Sheets whose first frame is measured, by name, with the properties that a screen gives them. */
const sheets: Record<string, [Component, object?]> = {
  TimeKeypad: [TimeKeypad, { value: '08:30' }],
  DateTimeSheet: [DateTimeSheet, { value: '2025-05-31 08:05', countFrom: '2025-05-01' }],
  SelectionBox: [SelectionBox],
  AiChat: [AiChat, { visible: true }],
  ExcessSelectionDialog: [
    ExcessSelectionDialog,
    { visible: true, pickerData: { data: [{ defaultIndex: 3, values: medicineCategoryLists.unitArr }] } },
  ],
  MedicinePrinciple: [MedicinePrinciple, { visible: true, details: { id: 1, medicineName: '布洛芬' }, isPermission: true }],
  AddMember: [AddMember, { addPersonnelFlag: true }],
  SharePatientRemind: [SharePatientRemind, { visible: true, remindIdList: [1] }],
  OperateMove: [OperateMove, { visible: true }],
  SettingDose: [SettingDose, { visible: true }],
  FrequencySheet: [FrequencySheet],
  TakeCountPicker: [TakeCountPicker, { visible: true, count: 3 }],
  ChestSheet: [ChestSheet, { visible: true, virtualMedicine: medicines }],
  RemindHelpSheet: [RemindHelpSheet, { visible: true }],
  IdentPopup: [IdentPopup],
}

const open = shallowRef('')
createApp({ render: () => (sheets[open.value] ? h(...(sheets[open.value] as [Component, object])) : h('p')) })
  .use(pinia)
  .use(router)
  .use(installDirectives)
  .mount('#app')

/** Opens a sheet and resolves to the milliseconds until its first frame is drawn. */
function firstFrame(name: string): Promise<number> {
  return new Promise((resolve) => {
    const start = performance.now()
    open.value = name
    // The second frame begins when the first is done.
    requestAnimationFrame(() => requestAnimationFrame(() => resolve(performance.now() - start)))
  })
}

Object.assign(window, { sheets: { names: Object.keys(sheets), firstFrame } })
