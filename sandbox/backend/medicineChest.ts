/*
 * Manages medicine chests and the people who share them. `chestFor` decides whether an account may
 * act on a chest, either as a member or strictly as its owner, and type 2 marks a chest as shared.
 * People enter through `join`, directly or by answering an invitation, and leave through
 * `endMembership`, whether they go themselves, are removed, or the sharing ends. The medicines
 * belong to the chest's owner throughout, so leaving has to provide for reminders that still use
 * them.
 */
import type { MedicineChest, MedicineChestEndpoints } from '../../src/contract/medicine.ts'
import { accountOf, accounts } from './accounts.ts'
import { serverTime } from './dates.ts'
import type { Db } from './db.ts'
import { handlers, known, Refusal } from './define.ts'
import { toMedicine } from './medicine.ts'
import { categoriesOf } from './medicineCategory.ts'
import {
  addMedicine,
  chestActivities,
  chestFor,
  chestMembers,
  chests,
  chestsOf,
  medicines,
  medicinesIn,
} from './medicineStore.ts'
import type { ChestRow } from './medicineStore.ts'
import { inviteLink, toFoundUser, toShareMember } from './members.ts'
import { answerInvitation, invite } from './pushMessage.ts'
import { reminds } from './remindStore.ts'

const toChest = (db: Db, chest: ChestRow): MedicineChest => ({ ...chest, medicineCount: medicinesIn(db, chest).length })

/**
 * Gives a new list, so callers can remove memberships while they loop over it. The owner is not in
 * it.
 */
const memberIds = (db: Db, chest: ChestRow) =>
  db
    .rows(chestMembers)
    .filter((row) => row.medicineChestId === chest.id)
    .map(({ userId }) => userId)

/** Joining twice is joining once. */
function join(db: Db, chest: ChestRow, userId: number): void {
  if (chest.type !== 2) throw new Refusal(401, '该药箱已取消共享')
  // The owner has no row among the members, which keeps him from being listed twice or removed
  // when the sharing is cancelled.
  if (userId === chest.createBy || memberIds(db, chest).includes(userId)) return
  db.insert(chestMembers, { medicineChestId: chest.id, userId })
}

/** A member who has reminders with medicines of the chest keeps a copy of these when he no longer shares it. */
export function endMembership(db: Db, chest: ChestRow, userId: number): void {
  db.remove(chestMembers, (row) => row.medicineChestId === chest.id && row.userId === userId)
  const account = db.find(accounts, userId)
  // Without an account there is nobody to own copies, but the membership has already been removed.
  if (!account) return
  for (const medicine of medicinesIn(db, chest)) {
    const used = db.rows(reminds).filter((row) => row.createBy === userId && Number(row.medicineId) === medicine.id)
    if (!used.length) continue
    // The chest must be left out: the membership is already gone, so adding a medicine to that
    // chest would be refused. The category is left out because it may be one of the owner's, and
    // the copy starts with -1.
    const { id: _id, medicineChestId: _chest, category: _category, ...form } = medicine
    // The copy takes over the present stock and opens its own ledger with it: a medicine with 8
    // left gives a copy with 8.
    const copy = addMedicine(db, account, form)
    // From here on the reminders use the copy, and intakes no longer touch the owner's stock.
    for (const remind of used) Object.assign(remind, { medicineId: copy.id, medicineResource: '', medicineChestId: 0 })
  }
}

export default handlers<MedicineChestEndpoints>({
  'GET /medicine/getMedicineChestList': ({ db, user }) => chestsOf(db, user).map((chest) => toChest(db, chest)),
  'POST /medicine/addMedicineChest': ({ body, db, user }) => {
    // A 2 sent as a text counts as well; everything else makes a private chest.
    const type = Number(body.type) === 2 ? 2 : 1
    return toChest(db, db.insert(chests, { medicineChestName: body.medicineChestName, type, createBy: user.id }))
  },
  'POST /medicine/updateMedicineChest': ({ body, db, user }) => {
    // Members may rename the chest too, as no ownership is asked for here.
    chestFor(db, user, body.id).medicineChestName = body.medicineChestName
    return null
  },
  'POST /medicine/updateMedicineChestType': ({ body, db, user }) => {
    chestFor(db, user, body.id, 'own').type = 2
    return null
  },
  'POST /medicine/cancelShareMedicineChest': ({ query, db, user }) => {
    const chest = chestFor(db, user, query.medicineChestId, 'own')
    chest.type = 1
    // The medicines stay in the chest; each member only loses access to them, or gets copies where
    // his reminders need them.
    for (const userId of memberIds(db, chest)) endMembership(db, chest, userId)
    return null
  },
  /** Its medicines stay with their owner, in no chest. */
  'POST /medicine/deleteMedicineChest': ({ body, db, user }) => {
    const chest = chestFor(db, user, body.id, 'own')
    // This has to come before the medicines leave the chest, because `endMembership` finds what to
    // copy by looking into it.
    for (const userId of memberIds(db, chest)) endMembership(db, chest, userId)
    for (const medicine of db.rows(medicines)) if (medicine.medicineChestId === chest.id) medicine.medicineChestId = 0
    db.remove(chestActivities, ({ medicineChestId }) => medicineChestId === chest.id)
    db.remove(chests, (row) => row === chest)
    return null
  },

  'GET /medicine/getShareMedicineChestInfo': ({ query, db, user }) => {
    const chest = chestFor(db, user, query.medicineChestId)
    // The categories are those of the chest's owner, whoever asks, since he owns the medicines
    // that refer to them. He also comes first in the list of users.
    return {
      categoryList: categoriesOf(db, chest.createBy),
      medicineList: medicinesIn(db, chest).map((medicine) => toMedicine(db, medicine)),
      userList: [chest.createBy, ...memberIds(db, chest)].map((id) => toShareMember(db, user, id)),
      medicineChestRecordList: db.rows(chestActivities).filter(({ medicineChestId }) => medicineChestId === chest.id),
    }
  },
  'POST /medicine/shareMedicineChestRecord': ({ body, db, user }) => {
    // `operatorName` carries a user id here, not a name, as the comparison below shows.
    const { operatorName, operatorType } = body
    // Who has just left still tells so himself.
    const isLeaving = Number(operatorName) === user.id
    const { id: medicineChestId } = isLeaving
      ? known(db.find(chests, body.medicineChestId))
      : chestFor(db, user, body.medicineChestId)
    db.insert(chestActivities, { medicineChestId, operatorName, operatorType, createTime: serverTime() })
    return null
  },

  'GET /medicine/searchUser': ({ query, db }) => {
    const found = accountOf(db, query)
    return found ? [toFoundUser(found)] : []
  },
  /** Members bring others in; who follows an invitation brings himself. */
  'POST /medicine/chestBindUser': ({ body, db, user }) => {
    const userId = Number(body.userId)
    const isOneself = userId === user.id
    const chest = isOneself ? known(db.find(chests, body.medicineChestId)) : chestFor(db, user, body.medicineChestId)
    // Also refuses a chest that is not shared, so knowing its id is not enough to get in.
    join(db, chest, userId)
    return null
  },
  'POST /medicine/deleteMedicineUser': ({ body, db, user }) => {
    const isOneself = Number(body.userId) === user.id
    // Leaving takes membership only, while removing somebody else is left to the owner.
    const chest = chestFor(db, user, body.medicineChestId, isOneself ? 'share' : 'own')
    endMembership(db, chest, Number(body.userId))
    return null
  },
  'POST /medicine/inviteMedicineUser': ({ query, db, user }) => {
    // Any member may invite, not just the owner. The guest is not a member yet after this; he
    // becomes one when he accepts.
    const chest = chestFor(db, user, query.medicineChestId)
    const guest = accountOf(db, query)
    if (!guest) throw new Refusal(401, '该用户未注册')
    if (chest.type !== 2) throw new Refusal(401, '该药箱未共享')
    invite(db, user, guest, chest.id, `${user.userName}邀请你加入共享药箱“${chest.medicineChestName}”`)
    return null
  },
  'POST /medicine/copyInvite': ({ query, db, user }) =>
    inviteLink('chest', chestFor(db, user, query.medicineChestId).id),
  'POST /medicine/processInvitation': ({ query, body, db, user }) => {
    // The chest's id is read from the notice's `updateBy`. Joining depends on the result of the
    // answer, and it is still refused if the chest has been deleted or is no longer shared by
    // then.
    if (answerInvitation(db, user, body, query.type)) join(db, known(db.find(chests, body.updateBy)), user.id)
    return null
  },
})
