/*
 * Merges the endpoint tables of the separate resources into one interface, keyed by method, a
 * space and path, and derives from it the types that describe a single call. A method narrows the
 * keys to its paths, method and path together select one entry, and that entry is then split into
 * query, body and data. These are types alone, so nothing here checks a request or a reply at run
 * time.
 */
import type { AiEndpoints } from './ai.ts'
import type { CaseEndpoints, NoteEndpoints } from './case.ts'
import type { ConsultationEndpoints } from './consultation.ts'
import type { CourseEndpoints } from './course.ts'
import type { DailySentenceEndpoints } from './dailySentence.ts'
import type { DrinkEndpoints } from './drink.ts'
import type { ExploreEndpoints } from './explore.ts'
import type { MascotEndpoints } from './mascot.ts'
import type { MedicineCategoryEndpoints, MedicineChestEndpoints, MedicineEndpoints } from './medicine.ts'
import type { PlantEndpoints } from './plant.ts'
import type { PushEndpoints } from './push.ts'
import type { PushMessageEndpoints } from './pushMessage.ts'
import type { PuzzleEndpoints } from './puzzle.ts'
import type { QualitativeEndpoints } from './qualitative.ts'
import type { RecycleEndpoints } from './recycle.ts'
import type { RemindClockEndpoints, RemindEndpoints } from './remind.ts'
import type { RemindFeedbackEndpoints } from './remindFeedback.ts'
import type { RemindShareEndpoints } from './remindShare.ts'
import type { RemoteEndpoints } from './remote.ts'
import type { SmsAlertEndpoints } from './smsAlert.ts'
import type { SystemEndpoints } from './system.ts'
import type { TakeUserEndpoints } from './takeUser.ts'
import type { TextRemindEndpoints } from './textRemind.ts'
import type { TicketEndpoints } from './ticket.ts'
import type { TmpSecretEndpoints } from './tmpSecret.ts'
import type { UserEndpoints } from './user.ts'
import type { WechatEndpoints } from './wechat.ts'

/** Every endpoint of the backend. A new resource adds its file here. */
export interface Endpoints
  extends
    UserEndpoints,
    TakeUserEndpoints,
    RemindEndpoints,
    RemindClockEndpoints,
    CourseEndpoints,
    RemindShareEndpoints,
    RemindFeedbackEndpoints,
    PushEndpoints,
    MedicineEndpoints,
    MedicineCategoryEndpoints,
    MedicineChestEndpoints,
    RecycleEndpoints,
    RemoteEndpoints,
    CaseEndpoints,
    NoteEndpoints,
    ConsultationEndpoints,
    DrinkEndpoints,
    QualitativeEndpoints,
    TmpSecretEndpoints,
    PushMessageEndpoints,
    ExploreEndpoints,
    PlantEndpoints,
    MascotEndpoints,
    DailySentenceEndpoints,
    PuzzleEndpoints,
    TicketEndpoints,
    TextRemindEndpoints,
    AiEndpoints,
    SystemEndpoints,
    SmsAlertEndpoints,
    WechatEndpoints {}

/**
 * `infer Key` makes the inner condition run for one key at a time; tested as a whole, the mixed
 * union would match no method and give `never`. For 'GET', "GET /plant/list" yields "/plant/list",
 * while "POST /plant/clockIn" yields `never` and drops out.
 */
type PathOf<Method extends string> = keyof Endpoints extends infer Key
  ? Key extends `${Method} ${infer Path}`
    ? Path
    : never
  : never
export type GetPath = PathOf<'GET'>
export type PostPath = PathOf<'POST'>

/**
 * A pair that is no key gives `never`: "/plant/clockIn" exists under 'POST' only, so asking for it
 * with 'GET' finds nothing.
 */
export type Spec<Method extends 'GET' | 'POST', Path extends string> = `${Method} ${Path}` extends keyof Endpoints
  ? Endpoints[`${Method} ${Path}`]
  : never
/**
 * An entry must declare `query` as required; an optional one would not match and would come out as
 * `undefined`.
 */
export type QueryOf<E> = E extends { query: infer Query } ? Query : undefined
/**
 * Independent of the method: "POST /medicine/cancelShareMedicineChest" has a query but no body, so
 * this gives `undefined`.
 */
export type BodyOf<E> = E extends { body: infer Body } ? Body : undefined
/**
 * A declared `null` stays `null`; `never` results only where an entry has no required `data`.
 */
export type DataOf<E> = E extends { data: infer Data } ? Data : never
