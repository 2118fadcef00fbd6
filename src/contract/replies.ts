/*
 * Brings reply data into the shape that the endpoint types promise. Small checks for texts, counts
 * and ids are combined into one check for each kind of record, these are nested in one another,
 * and `replies` assigns the result to an endpoint by method and path. `checkedData` is the way in:
 * it looks up the entry and runs it, or hands the data on as it came. The checks are built once,
 * while the module loads, so a constant has to stand above those that use it.
 */
import type { Case, CaseActivity, CaseDetail, CaseRecord, Note } from './case.ts'
import {
  anyId,
  count,
  flag as yesNo,
  idIfAny,
  idOrNone,
  list,
  listIfAny,
  numberId,
  record,
  recordIfAny,
  text,
  textIfAny,
} from './checks.ts'
import type { Check } from './checks.ts'
import type { Consultation } from './consultation.ts'
import type { Id } from './core.ts'
import type { Drink, DrinkClock, DrinkDay } from './drink.ts'
import { knowledge, knowledgeEntry, knowledgeItem, plant, puzzleInfo, puzzleRoom } from './exploreChecks.ts'
import type { Endpoints } from './index.ts'
import type { MascotText } from './mascot.ts'
import type {
  AdviceEntry,
  ChestActivity,
  ChestScore,
  Medicine,
  MedicineCategory,
  MedicineChest,
  MedicineSearch,
  StockLedgerEntry,
} from './medicine.ts'
import type { PushMessage } from './pushMessage.ts'
import type { Flag, FlagRecord, Qualitative, QualitativeField, SceneTag } from './qualitative.ts'
import { clockedRemind, course, details, remind, shareUser } from './remindChecks.ts'
import type { FoundUser, ShareMember } from './sharing.ts'
import type { SmsContact } from './smsAlert.ts'
import type { RingTone } from './system.ts'
import type { RemindAllow, TakeUser } from './takeUser.ts'
import type { Ticket, TicketMessage, TicketWriter } from './ticket.ts'
import type { AppVersion } from './user.ts'

/**
 * What replies are checked for, where they enter (`http.ts`). A new endpoint that answers with records which a screen
 * iterates over is added at the end. A list that may be missing in a record is `listIfAny`.
 */

const takeUser = record<TakeUser>({
  id: numberId,
  nickName: text,
  avatar: text,
  birthday: textIfAny,
  remark: textIfAny,
  userNickName: textIfAny,
  userName: textIfAny,
  userAvatar: textIfAny,
  userNumId: textIfAny,
  phone: textIfAny,
  mobile: textIfAny,
  userPhone: textIfAny,
  linkPhone: textIfAny,
  remindAllowList: listIfAny(record<RemindAllow>({})),
})

/**
 * Describes members of a case and of a shared chest alike. `id` may be missing, and unlike in
 * `shareUser` it is not filled from `userId`, so code that needs the account has to read `userId`.
 */
const shareMember = record<ShareMember>({
  id: idIfAny,
  userName: text,
  userNickName: text,
  nickName: textIfAny,
  userAvatar: text,
  userNumId: text,
})

/**
 * Amounts may come as digits: "10.5" becomes 10.5. A null stays null, so an unknown stock is not
 * mistaken for 0. In the ledger `count` is both the field and its check; it may be negative, as in
 * an entry of -1 that leaves 9.
 */
const medicine = record<Medicine>({
  id: numberId,
  medicineName: text,
  unit: text,
  expirationDate: text,
  categoryName: textIfAny,
  medicineChestName: textIfAny,
  image: text,
  picture: text,
  thumbnail: text,
  remark: text,
  createTime: text,
  updateTime: text,
  medicineCount: count,
  medicineThreshold: count,
  remindCount: count,
  medicineCountList: listIfAny(
    record<StockLedgerEntry>({ createTime: text, remark: text, count, medicineCount: count }),
  ),
})
/**
 * Used for the plain category list and for the categories of a shared chest, so a change here
 * reaches both.
 */
const category = record<MedicineCategory>({ id: anyId, categoryName: text })
/**
 * `type` goes through `count`, so a kind sent as a digit in quotes can still be compared with a
 * number.
 */
const chest = record<MedicineChest>({ id: anyId, medicineChestName: text, type: count, medicineCount: count })
/**
 * No `id` is asked for: history entries may come without one, so lists of them need another key.
 */
const chestActivity = record<ChestActivity>({ operatorType: text, createTime: text })

/**
 * Six endpoints share this check. `cases` is not named in it and passes as it came, null included,
 * so readers have to allow for that.
 */
const consultation = record<Consultation>({
  id: numberId,
  content: text,
  hospitalName: text,
  department: textIfAny,
  consultationTime: text,
  remindWay: text,
  remindTime: text,
  calendarId: text,
  localhostId: text,
  remark: text,
})

const scene = record<SceneTag>({ id: anyId, tagName: text })
/**
 * A measured value stays text, "120" and not 120, so whoever compares or draws it has to convert
 * it. `id` may be missing on values that come inside a flag.
 */
const flagRecord = record<FlagRecord>({
  id: idOrNone,
  fieldVal: text,
  valCreateTime: textIfAny,
  createTime: text,
  tagName: textIfAny,
  remark: text,
})
/**
 * `fieldValList` is `listIfAny` because the same check reads the fields of a bare template, which
 * come without values. A missing list stays missing there and does not turn into an empty one.
 */
const field = record<QualitativeField>({
  id: idOrNone,
  fieldName: text,
  unit: text,
  fieldValList: listIfAny(flagRecord),
})
/**
 * Kept as plain fields, not as a finished check, so that `flag` can take them over with another
 * rule for `id`. `tagList` is a list even when none was sent; `selectTagList` stays missing then.
 */
const templateFields = {
  id: numberId,
  name: text,
  type: text,
  fieldList: list(field),
  tagList: list(scene),
  selectTagList: listIfAny(scene),
}
const qualitative = record<Qualitative>(templateFields)
/**
 * The template in a flag may lack its own `id`, so `idOrNone` replaces `numberId`. It has to
 * follow the spread, or the stricter rule would win. This constant also takes the name `flag`,
 * which is why the check of that name is imported as `yesNo`.
 */
const flag = record<Flag>({
  id: numberId,
  name: text,
  qualitative: record<Qualitative>({ ...templateFields, id: idOrNone }),
  target: text,
  reachReward: text,
  createTime: text,
})

/**
 * What an entry of the case list and the full case have in common. `userList` is left out because
 * the two treat a missing one differently.
 */
const caseFields = {
  id: numberId,
  caseName: text,
  caseTime: text,
  createTime: text,
  updateTime: text,
  nickName: text,
  casePhoto: text,
  casePhotoName: text,
}
/**
 * A missing `userList` stays missing here, whereas `caseDetail` makes it an empty list.
 */
const caseOf = record<Case>({ ...caseFields, userList: listIfAny(shareMember) })
const caseRecord = record<CaseRecord>({
  id: numberId,
  caseContent: text,
  recordPhoto: text,
  recordTime: text,
  createTime: text,
})
/**
 * `operatorType` may hold JSON, such as {"type":1}. It is kept as text, so the reader has to parse
 * it.
 */
const caseActivity = record<CaseActivity>({ operatorType: text, createTime: text })
/**
 * The five lists use `list`, so a screen can iterate over each without asking whether it was sent.
 * Entries are checked by the same constants as on their own endpoints, where there are such.
 */
const caseDetail = record<CaseDetail>({
  ...caseFields,
  caseRecordList: list(caseRecord),
  medicineList: list(medicine),
  flagList: list(flag),
  userList: list(shareMember),
  shareCaseRecordList: list(caseActivity),
  isCaseUser: yesNo,
})
const note = record<Note>({ id: numberId, note: text, photo: text, recordTime: text, createTime: text })

/**
 * The time is plain text, so "08:12:40" keeps its seconds. The check for doses of a reminder would
 * cut it to 08:12.
 */
const cup = record<DrinkClock>({ id: idOrNone, clockDate: text, clockTime: text })
/**
 * `drinkTimeCheckList` stays one text such as "1;0", to be split by its reader. `clockList` is
 * added where the endpoint is listed, since the cups belong to that reply and not to `Drink`.
 */
const drinkFields = {
  id: numberId,
  drinkTime: text,
  drinkTimeCheckList: text,
  remindWay: text,
  calendarId: text,
  localhostId: text,
  avatar: text,
  drinkUser: text,
  createTime: text,
}

const writer = record<TicketWriter>({ userName: text, userSculpture: text })
/**
 * Serves the paged list and the single ticket. `rate`, `reason` and `liked` may stay missing, so a
 * ticket without a rating can be told from one that has it.
 */
const ticket = record<Ticket>({
  id: anyId,
  type: count,
  content: text,
  contact: text,
  imageList: list(text),
  device: text,
  rate: textIfAny,
  reason: textIfAny,
  liked: textIfAny,
  createTime: text,
  adopt: yesNo,
})
/**
 * Messages may come without an `id`, so it cannot serve as the sole key of a list.
 */
const ticketMessage = record<TicketMessage>({
  id: idIfAny,
  role: text,
  userName: text,
  userSculpture: text,
  content: text,
  imageList: list(text),
  createTime: text,
})

/**
 * The mapped type ties each check to the data of its endpoint, so a wrong pairing or a misspelt
 * key does not compile. Keys are optional, and an endpoint left out is simply not checked.
 * `recordIfAny` is for answers that may be null. `clockedRemind` stands only at
 * `getRemindClockList`, where a null `clockList` means no doses taken; the other reminder lists
 * use `remind`, which does not read null that way.
 */
const replies: { [Key in keyof Endpoints]?: Check<Endpoints[Key]['data']> } = {
  'GET /remind/getRemindClockList': list(clockedRemind),
  'GET /remind/getRemindList1': list(remind),
  'POST /remind/getAllRemindList': list(remind),
  'GET /remind/findRemind': recordIfAny(remind),
  'GET /remind/getCourseRemindClockList': list(course),
  'GET /remind/getCourseRemindDetail': course,
  'POST /remindFeedback/getRemindDetails': details,
  'GET /remind/share/user/get': list(shareUser),
  'GET /remind/takeUserList': list(takeUser),

  'GET /medicine/findById': recordIfAny(medicine),
  'GET /medicine/findShareMedicineById': recordIfAny(medicine),
  'GET /medicine/findByCategory': list(medicine),
  'GET /medicine/searchByNameDistinct': record<MedicineSearch>({
    searchList: list(medicine),
    drugList: list(record({ drugName: text })),
  }),
  'GET /medicine/getCategoryList': list(category),
  'GET /medicine/getMedicineChestList': list(chest),
  'GET /medicine/getShareMedicineChestInfo': record({
    categoryList: list(category),
    medicineList: list(medicine),
    userList: list(shareMember),
    medicineChestRecordList: list(chestActivity),
  }),
  'GET /medicine/getAdviseMedicineList': list(
    record<AdviceEntry>({ id: anyId, categoryName: text, adviseMedicine: text, remark: text, url: text }),
  ),
  'GET /medicine/medicineCalculateScore': record<ChestScore>({
    commonMedicineList: list(
      record<ChestScore['commonMedicineList'][number]>({
        id: anyId,
        categoryName: text,
        categotrScore: count,
        medicineCount: count,
      }),
    ),
  }),
  'GET /medicine/searchUser': list(
    record<FoundUser>({
      id: anyId,
      userName: text,
      nickName: textIfAny,
      phone: textIfAny,
      userSculpture: textIfAny,
      avatar: textIfAny,
    }),
  ),
  'GET /recycle/list': record({ medicineList: list(medicine), remindList: list(remind) }),

  'GET /case/caseList': list(caseOf),
  'GET /case/caseDetail': recordIfAny(caseDetail),
  'GET /case/noteList': list(note),
  'GET /case/noteFilterList': list(note),
  'GET /case/record/list': record<{ data: CaseRecord[]; pages: number; total: number }>({ data: list(caseRecord) }),

  'GET /consultation/findByConsultationId': recordIfAny(consultation),
  'GET /consultation/getAllConsultationList': list(consultation),
  'GET /consultation/getShareConsultationList': list(consultation),
  'GET /consultation/getConsultationList': list(consultation),
  'GET /consultation/getConsultationListByDate': list(consultation),
  'GET /consultation/getConsultationListByTime': list(consultation),

  'GET /qualitative/getQualitativeList': list(qualitative),
  'GET /qualitative/getFlagList': list(flag),
  'GET /qualitative/getFlagById': recordIfAny(flag),

  'GET /drink/getDrinkInfo': recordIfAny(
    record<Drink & { clockList: DrinkClock[] }>({ ...drinkFields, clockList: list(cup) }),
  ),
  'GET /drink/getClockListByDate': list(record<DrinkDay>({ createTime: text, clockList: list(cup) })),
  'GET /drink/getClockInfo': list(record<Omit<DrinkDay, 'createTime'>>({ clockList: list(cup) })),
  'GET /remind/forget/detail': recordIfAny(
    record<{ phoneList: SmsContact[] }>({ phoneList: list(record<SmsContact>({ name: text, phone: text })) }),
  ),
  'GET /remind/ip/writing': list(record<MascotText>({ content: text })),
  'GET /system/getAudioList': list(record<RingTone>({ id: numberId, name: text, keyValue: text, createBy: text })),

  'GET /explore/indexCarouselList': knowledge,
  'GET /explore/indexRecommendList': knowledge,
  'GET /explore/medicineList': list(knowledgeItem),
  'GET /explore/searchName': knowledge,
  'GET /explore/findById': knowledgeEntry,
  'GET /explore/findFormulaById': knowledgeEntry,
  'GET /explore/favoriteList': knowledge,
  'GET /plant/list': record<Endpoints['GET /plant/list']['data']>({ list: list(plant) }),
  'GET /puzzle/room/center': recordIfAny(puzzleRoom),
  'GET /puzzle/room/list': record<Endpoints['GET /puzzle/room/list']['data']>({
    puzzleRoomList: list(puzzleRoom),
    typeList: list(text),
  }),
  'GET /puzzle/room/detail': puzzleRoom,
  'GET /puzzle/info/list': record<Endpoints['GET /puzzle/info/list']['data']>({ puzzleInfoList: list(puzzleInfo) }),
  'GET /ticket/user/info/list': record<Endpoints['GET /ticket/user/info/list']['data']>({
    pageVo: record<{ data: Ticket[]; pages: number }>({ data: list(ticket) }),
    user: writer,
  }),
  'GET /ticket/user/info/detail': ticket,
  'GET /ticket/user/msg/list': record<{ data: TicketMessage[] }>({ data: list(ticketMessage) }),
  'GET /remind/listAllow': list(record<RemindAllow>({})),
  'GET /pushMessage/findMessage': list(record<PushMessage>({ id: numberId, message: text, createTime: text })),
  'GET /user/getVersionList': list(record<AppVersion>({ version: text, description: text })),
  'GET /medicine/getHideCategoryList': list(record<{ categoryId: Id }>({ categoryId: anyId })),
  'GET /case/caseModelList': list(
    record<Endpoints['GET /case/caseModelList']['data'][number]>({
      id: numberId,
      tagList: list(record<{ type: string }>({ type: text })),
    }),
  ),
  'GET /case/noteFilterOptions': record<Endpoints['GET /case/noteFilterOptions']['data']>({
    caseOptions: list(record<{ value: Id; label: string }>({ value: anyId, label: text })),
  }),
}

/** The data of a successful reply in the form that its type promises. Throws when nothing of it can be used. */
export function checkedData(method: 'GET' | 'POST', path: string, data: unknown): unknown {
  // The key must match to the letter: "GET" and "/recycle/list" give "GET /recycle/list". A path
  // with a query string attached would find no entry, and its data would go through unchecked. The
  // cast admits any string as key and keeps `undefined` in the type for that case.
  const check = (replies as Record<string, Check<unknown> | undefined>)[`${method} ${path}`]
  // Callers should go on with the returned value, not with what they passed in: a check may build
  // new records and may also write into the old ones. The path is handed over as the name of the
  // data being checked.
  return check ? check(data, path) : data
}
