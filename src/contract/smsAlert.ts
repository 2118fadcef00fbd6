export interface SmsContact {
  name: string
  phone: string
}

/** Who is told by SMS of a missed dose. */
export interface SmsAlertEndpoints {
  /** null: the alert is off */
  'GET /remind/forget/detail': { data: { phoneList: SmsContact[] } | null }
  'POST /remind/forget/add': { data: null }
  'POST /remind/forget/del': { data: null }
  /** A number may be listed twice. */
  'POST /remind/forget/addPhone': { body: { phoneList: SmsContact[] }; data: null }
  /** Every contact with that number goes. */
  'POST /remind/forget/delPhone': { body: { phoneList: SmsContact[] }; data: null }
}
