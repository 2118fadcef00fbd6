import type { Id } from './core.ts'
import type { PushMessage } from './pushMessage.ts'
import type { FoundUser, InvitationAnswer, Invitee, ShareMember } from './sharing.ts'

/** One change of a medicine's stock. */
export interface StockLedgerEntry {
  /** "YYYY-MM-DD hh:mm:ss" */
  createTime: string
  /** signed change */
  count: number
  /** what caused it; "吃药取消打卡" marks a dose that came back into stock, "调整余量" an adjustment */
  remark: string
  /** the stock after the change */
  medicineCount: number
}

/** A medicine in the user's keeping, in a chest or in none. */
export interface Medicine {
  id: number
  medicineName: string
  /** stock with two decimals at most; may be negative, and empty when it was never given */
  medicineCount: number | ''
  unit: string
  /** stock from which on the user is warned; 0: only when nothing is left, or nobody has entered a stock */
  medicineThreshold: number
  /** "YYYY-MM-DD" or empty */
  expirationDate: string
  /** category id; -1, 0 or empty: none */
  category: Id
  categoryName?: string
  /** 0: in no chest */
  medicineChestId: Id
  medicineChestName?: string
  /** preset "medicine_1.png" to "medicine_12.png", picture key, or public address without scheme (holds "community") */
  image: string
  /** picture keys joined by ";" */
  picture: string
  /** picture key of a small picture */
  thumbnail: string
  remark: string
  /** 3: entered in the chest */
  source?: number
  caseId?: Id
  dose?: string | number
  /** takes a day, as recognised from the pack */
  takeCount?: number
  /** linked reminders, those that are over among them; of a medicine in a case, the case's that go on */
  remindCount: number
  /** 1: every linked reminder is paused */
  isPause: 0 | 1
  createBy?: Id
  createTime: string
  /** in the recycle bin: when it was deleted */
  updateTime: string
  /** oldest first; only where one medicine is asked for */
  medicineCountList?: StockLedgerEntry[]
}

/** What a caller sends of a medicine: forms hold amounts as text, and unknown fields are ignored. */
export type MedicineForm = Partial<Omit<Medicine, 'id' | 'medicineCount' | 'medicineThreshold'>> & {
  medicineCount?: number | string
  medicineThreshold?: number | string | null
}

/** A new medicine also carries what its form has in common with a reminder's. */
export type NewMedicineForm = MedicineForm &
  Partial<
    Record<
      | 'medicineInfo'
      | 'record'
      | 'takeTime'
      | 'takeUser'
      | 'remindWay'
      | 'medicineResource'
      | 'frequency'
      | 'calendarId',
      string
    >
  >

export interface MedicineChest {
  id: Id
  medicineChestName: string
  /** 1 private, 2 shared, be it by the user or with him */
  type: number
  /** account id of the owner */
  createBy: Id
  /** number of medicines in it */
  medicineCount: number
}

export interface MedicineCategory {
  id: Id
  categoryName: string
  /** account id, or "admin" for the categories that every user has */
  createBy: Id
}

/** Medicines that a household should keep, for one system category. */
export interface AdviceEntry {
  id: Id
  categoryId: Id
  categoryName: string
  /** one name, names joined by "/", or a common stem followed by "（x/y）" */
  adviseMedicine: string
  /** label of the entry's row */
  remark: string
  /** where the medicines are described, may be empty */
  url: string
}

/** An entry of a shared chest's log. */
export interface ChestActivity {
  medicineChestId: Id
  /** account id of the person it is attributed to */
  operatorName: Id
  /** JSON text of an `ActivityText` */
  operatorType: string
  /** set by the backend */
  createTime: string
}

export interface ShareChestInfo {
  categoryList: MedicineCategory[]
  medicineList: Medicine[]
  userList: ShareMember[]
  medicineChestRecordList: ChestActivity[]
}

export interface ChestScore {
  sum: number
  /** system categories; the score's name is spelt so */
  commonMedicineList: { id: Id; categoryName: string; categotrScore: number; medicineCount: number }[]
  /** 0 to 10: own medicines that are neither expired nor used up */
  myselfMedicineScore: number
  /** 0 to 10: medicines that have their place in a chest */
  myselfMedicineChestScore: number
}

export interface MedicineSearch {
  /** own medicines; an id may occur twice */
  searchList: Medicine[]
  /** one page of the catalogue, 20 names a page */
  drugList: { drugName: string }[]
  /** length of the whole catalogue result */
  allResults: number
}

export interface MedicineEndpoints {
  'GET /medicine/findById': { query: { id: Id }; data: Medicine | null }
  /** The same for a medicine of a shared chest. */
  'GET /medicine/findShareMedicineById': { query: { id: Id }; data: Medicine | null }
  /** Own medicines. Chest 0 means every chest, category -1 those without one. */
  'GET /medicine/findByCategory': { query: { category?: Id; medicineChestId?: Id }; data: Medicine[] }
  /** `drugName` may be empty: every own medicine and the catalogue's first page. Pages count from 1. */
  'GET /medicine/searchByNameDistinct': {
    query: { drugName: string; page: number; external: false }
    data: MedicineSearch
  }
  /** 401 with a column's name in single quotes ('medicine_name', 'medicine_count', 'remark'): that value is too long. */
  'POST /medicine/addMedicine': { body: NewMedicineForm; data: Medicine }
  'POST /medicine/updateMedicine': { body: MedicineForm & { id: Id }; data: null }
  /** Into the recycle bin. */
  'POST /medicine/deleteMedicine': { body: { id: Id }; data: null }
  'POST /medicine/deleteMedicineBatch': { body: { id: Id }[]; data: null }
  /** Category "-1": none; chest 0: out of every chest. */
  'POST /medicine/transferMedicine': { body: { id: Id; category: Id; medicineChestId: Id }[]; data: null }
  /** For a shared case: makes the case owner's copy of a member's medicine. */
  'POST /medicine/caseAddMedicine': { body: MedicineForm & { id: Id; caseId?: Id }; data: Medicine }
}

export interface MedicineCategoryEndpoints {
  /** The user's categories, the system's first. */
  'GET /medicine/getCategoryList': { data: MedicineCategory[] }
  'POST /medicine/addCategory': { body: { categoryName: string }; data: MedicineCategory }
  'POST /medicine/updateCategory': { body: { id: Id; categoryName: string }; data: null }
  'POST /medicine/deleteCategory': { body: { id: Id }; data: null }
  'GET /medicine/getHideCategoryList': { data: { categoryId: Id }[] }
  'POST /medicine/hideCategory': { body: { categoryId: Id }[]; data: null }
  'POST /medicine/showCategory': { body: { categoryId: Id }[]; data: null }
  'GET /medicine/getAdviseMedicineList': { data: AdviceEntry[] }
  'GET /medicine/medicineCalculateScore': { data: ChestScore }
}

export interface MedicineChestEndpoints {
  /** Own chests and those shared with the user. */
  'GET /medicine/getMedicineChestList': { data: MedicineChest[] }
  'POST /medicine/addMedicineChest': { body: { medicineChestName: string; type: number }; data: MedicineChest }
  'POST /medicine/updateMedicineChest': { body: { id: Id; medicineChestName: string; type: number }; data: null }
  /** Makes a private chest shared. */
  'POST /medicine/updateMedicineChestType': { body: { id: Id; type: 2 }; data: null }
  /** Makes a shared chest private: its members lose it. */
  'POST /medicine/cancelShareMedicineChest': { query: { medicineChestId: Id }; data: null }
  'POST /medicine/deleteMedicineChest': { body: { id: Id }; data: null }
  'GET /medicine/getShareMedicineChestInfo': { query: { medicineChestId: Id }; data: ShareChestInfo }
  'POST /medicine/shareMedicineChestRecord': { body: Omit<ChestActivity, 'createTime'>; data: null }
  /** `id` is an account number here, and an account id in the reply. */
  'GET /medicine/searchUser': { query: Invitee; data: FoundUser[] }
  'POST /medicine/chestBindUser': { body: { medicineChestId: Id; userId: Id }; data: null }
  /** Removes a member, or lets the user himself leave. */
  'POST /medicine/deleteMedicineUser': { body: { medicineChestId: Id; userId: Id }; data: null }
  'POST /medicine/inviteMedicineUser': { query: Invitee & { medicineChestId: Id }; data: null }
  /** The reply is the invitation link. */
  'POST /medicine/copyInvite': { query: { medicineChestId: Id }; data: string }
  'POST /medicine/processInvitation': { query: { type: InvitationAnswer }; body: PushMessage; data: null }
}
