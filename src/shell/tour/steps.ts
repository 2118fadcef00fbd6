/** The tour, a row a step: what is lit and said there, and what leads on. */

export type Audience = 'self' | 'child' | 'member' | 'case'

/** The first element that matches and is seen, with a text in it where one is given. Its whole control or group is meant. */
export type Wanted = string | readonly [selector: string, text: string]

export interface Step {
  /** the screen that it belongs to: on others the tour hides */
  screen: string
  /** what is lit; none: the words stand alone */
  target?: Wanted
  /** names in braces are filled in by `words.ts` */
  words: string
  childWords?: string
  /** what can be used meanwhile: all of it, what is lit, or nothing */
  open: 'page' | 'target' | 'nothing'
  /** the page is dark even while nothing is lit */
  isDark?: true
  /** what is lit is a round button */
  isRound?: true
  /** the section of the form that is in focus */
  section?: string
  /** a form without an end date gets one that never comes */
  setsLongTerm?: true
  /** where "下一步" leads, and what it taps on the way; it shows once the lit field holds this, or its section is complete */
  next?: StepName | 'over'
  nextText?: string
  taps?: string
  needs?: RegExp | 'section' | 'tap'
  /** tapped for whoever comes back from the phone's settings */
  tapsOnReturn?: string
  back?: StepName
  /** tapped on the way back */
  closes?: string
  /** leads on as soon as an element is there, or what is lit has gone */
  seen?: readonly [Wanted, StepName]
  gone?: StepName | 'over'
  /** leads on as soon as a record is stored */
  stored?: readonly ['remind' | 'member' | 'case', StepName]
  /** leads on once somebody else than the user takes the medicine, or where the tour is not about a child */
  hasChild?: StepName
  /** leads on from other screens */
  at?: Partial<Record<string, StepName | 'over'>>
  elsewhere?: 'over'
  /** where the tour goes on after a reload: forms are empty then, and sheets closed */
  reloaded?: StepName
}

const editor = {
  screen: '/addReminder',
  at: { '/remindMeds': 'add' },
  stored: ['remind', 'done'],
  reloaded: 'name',
} as const
const look = { screen: '/remindMeds', elsewhere: 'over' } as const
const family = { screen: '/memberFamily', elsewhere: 'over' } as const
const memberForm = { ...family, gone: 'memberAdd', stored: ['member', 'memberDone'], reloaded: 'memberAdd' } as const
const caseForm = {
  screen: '/addCase',
  at: { '/medicalRecord': 'caseAdd' },
  stored: ['case', 'caseDone'],
  reloaded: 'caseName',
} as const

const nameField = '.member-sheet .name-side .field-input'
const submit = '.member-sheet .member-submit'
const phoneNumberOrNone = /^(1\d{10})?$/
const text = /\S/

const rows = {
  add: {
    screen: '/remindMeds',
    target: '.add .add_icon',
    isRound: true,
    open: 'target',
    words: '点右上角的加号，开始加一条提醒。',
    childWords: '点右上角的加号，给孩子记一条用药。',
    seen: ['.method_content .list_item', 'plan'],
    at: { '/addReminder': 'name' },
  },
  plan: {
    screen: '/remindMeds',
    target: '.method_content .list_item',
    open: 'target',
    words: '点亮着的这项，进入添加日常用药。',
    gone: 'add',
    at: { '/addReminder': 'name' },
  },
  name: {
    ...editor,
    target: '#sec-basic',
    section: 'sec-basic',
    open: 'page',
    words: '药名信息。写下你正在吃的药。',
    childWords: '药名信息。{child}写下正在吃的药。',
    needs: 'section',
    next: 'childUser',
  },
  childUser: {
    ...editor,
    target: '#sec-basic .relation',
    section: 'sec-basic',
    open: 'target',
    words: '用药人现在是你自己。点这里，改成孩子。',
    seen: [['.option-menu-item', '新增用药人'], 'childAdd'],
    hasChild: 'dose',
  },
  childAdd: {
    ...editor,
    target: ['.option-menu', '新增用药人'],
    open: 'target',
    words: '点孩子的名字。名单里没有，就点「新增用药人」。',
    seen: [nameField, 'childName'],
    gone: 'childUser',
    hasChild: 'dose',
  },
  childName: {
    ...editor,
    target: nameField,
    open: 'page',
    words: '写下孩子的姓名或昵称。',
    needs: text,
    next: 'childSave',
    gone: 'childUser',
    hasChild: 'dose',
  },
  childSave: {
    ...editor,
    target: submit,
    open: 'target',
    words: '点「添加成员」。',
    back: 'childName',
    gone: 'childUser',
    hasChild: 'dose',
  },
  dose: {
    ...editor,
    target: '#sec-meds',
    section: 'sec-meds',
    open: 'page',
    words: '按医嘱核对服用频次、时间和每次剂量。',
    childWords: '按医嘱核对孩子的服用频次、时间和每次剂量。',
    needs: 'section',
    next: 'remind',
    back: 'name',
  },
  remind: {
    ...editor,
    target: '#sec-remind',
    section: 'sec-remind',
    open: 'page',
    words: '选择适合你的提醒方式，App 推送需要开启通知权限。',
    next: 'end',
    back: 'dose',
  },
  end: {
    ...editor,
    target: '#sec-period',
    section: 'sec-period',
    setsLongTerm: true,
    open: 'nothing',
    words: '{period}，以后可以改。',
    next: 'save',
    back: 'remind',
  },
  save: {
    ...editor,
    target: '.button_box > .addButton',
    open: 'target',
    words: '点保存。如果手机询问通知权限，点允许。',
    seen: [['.message-list', '通知权限'], 'notice'],
    back: 'end',
  },
  notice: {
    ...editor,
    target: ['.message-list', '通知权限'],
    open: 'page',
    words: '允许之后，{when}会提醒你。{allow}不想允许，点「上一步」换一种提醒方式。',
    tapsOnReturn: '.selectBox .cancel',
    gone: 'save',
    back: 'remind',
    closes: '.selectBox .cancel, .selectBox .confirm',
  },
  done: {
    screen: '/remindMeds',
    target: ['.remind_row, .remind_item .item', '{medicine}'],
    open: 'nothing',
    isDark: true,
    words: '{done}。',
    next: 'view',
  },
  view: {
    ...look,
    target: '.remindMeds_time_screen',
    open: 'target',
    words: '首页现在按药品排列。点这个筛选，可以换成成员或时间。',
    seen: [['.screen_container .li_head', '视图'], 'viewPick'],
    next: 'theme',
  },
  viewPick: {
    ...look,
    target: ['.screen_container .li_head', '视图'],
    open: 'page',
    words: '点一个视图，再点「确认」。现在这样也可以，直接点下一步。',
    gone: 'theme',
    next: 'theme',
    taps: '.screen-box .bottomBtn .confirm',
    reloaded: 'view',
  },
  theme: {
    ...look,
    target: '.remindMeds_title_theme',
    open: 'target',
    words: '右上角可以换布局和颜色。想改就点开，不改也可以。',
    seen: ['.theme-panel', 'themeLook'],
    next: 'over',
    nextText: '完成',
  },
  themeLook: {
    ...look,
    target: '.theme-panel',
    open: 'page',
    words: '布局、颜色和深浅都可以换。看完点「完成」。',
    gone: 'over',
    next: 'over',
    nextText: '完成',
    taps: '.theme-panel-done',
    reloaded: 'theme',
  },

  memberAdd: {
    ...family,
    target: '.add_member .remind_add_icon',
    isRound: true,
    open: 'target',
    words: '点右下角的加号，添加一位家人。',
    seen: [['.add_member .box_item', '手动添加'], 'memberManual'],
  },
  memberManual: {
    ...family,
    target: ['.add_member .box_item', '手动添加'],
    open: 'target',
    words: '点「手动添加」。',
    seen: [nameField, 'memberName'],
    gone: 'memberAdd',
  },
  memberName: {
    ...memberForm,
    target: nameField,
    open: 'page',
    words: '写下这位家人的姓名或昵称。',
    needs: text,
    next: 'memberPhone',
  },
  memberPhone: {
    ...memberForm,
    target: '.member-sheet .account-block .field-input',
    open: 'page',
    words: '写下家人的手机号。对方确认后，才能收到用药提醒。',
    needs: phoneNumberOrNone,
    next: 'memberSave',
    back: 'memberName',
  },
  memberSave: {
    ...memberForm,
    target: submit,
    open: 'target',
    words: '点「添加成员」。',
    back: 'memberPhone',
  },
  memberDone: { ...family, open: 'page', words: '{memberDone}', next: 'over', nextText: '完成' },

  caseAdd: {
    screen: '/medicalRecord',
    target: '.guide .add_icon',
    isRound: true,
    open: 'target',
    words: '点右下角的加号，建一份诊籍。',
    at: { '/addCase': 'caseName' },
  },
  caseName: {
    ...caseForm,
    target: '.case-page-wrap .input-name',
    open: 'page',
    words: '写下诊籍名称，比如小孩感冒。',
    needs: text,
    next: 'caseWho',
  },
  caseWho: {
    ...caseForm,
    target: '.case-page-wrap .addCase-input',
    open: 'target',
    words: '点开记录对象，选择这份诊籍记给谁。',
    seen: ['.case-page-wrap .list-module', 'casePick'],
    back: 'caseName',
  },
  casePick: {
    ...caseForm,
    target: '.case-page-wrap .list-module',
    open: 'page',
    words: '点一个人名，作为记录对象。',
    needs: 'tap',
    next: 'caseSave',
    gone: 'caseWho',
  },
  caseSave: {
    ...caseForm,
    target: '.case-page-wrap .create-btn',
    open: 'target',
    words: '点「创建诊籍」。',
    back: 'caseWho',
  },
  caseDone: {
    screen: '/medicalRecordDetails',
    open: 'nothing',
    words: '{caseDone}',
    next: 'over',
    nextText: '完成',
    at: { '/medicalRecord': 'over', '/remindMeds': 'over' },
  },
} as const

export type StepName = keyof typeof rows
export const steps: Record<StepName, Step> = rows

/** A newer release may come in the middle of a tour. */
export const formerNames: Partial<Record<string, StepName>> = { photo: 'name', icon: 'name', notes: 'name' }

/** The card that each tour begins with. */
interface Welcome extends Pick<Step, 'screen' | 'elsewhere'> {
  lead: string
  accent: string
  text: string
  start: string
  next: StepName
}
export const welcomes: Record<Audience, Welcome> = {
  self: {
    screen: '/remindMeds',
    lead: '按时用药，',
    accent: '有我惦记。',
    text: '先从添加一条用药提醒开始吧',
    start: '添加第一条提醒 →',
    next: 'add',
  },
  child: {
    screen: '/remindMeds',
    lead: '孩子用药，',
    accent: '有我惦记。',
    text: '先从给孩子记一条用药开始吧',
    start: '给孩子记一条 →',
    next: 'add',
  },
  member: {
    ...family,
    lead: '家人用药，',
    accent: '一起看顾。',
    text: '先从添加一位家人开始吧',
    start: '添加一位家人 →',
    next: 'memberAdd',
  },
  case: {
    screen: '/medicalRecord',
    lead: '诊籍病历，',
    accent: '放在一处。',
    text: '先从建立一份诊籍开始吧',
    start: '建立第一份诊籍 →',
    next: 'caseAdd',
  },
}
