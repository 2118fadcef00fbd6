export interface ExploreEndpoints {
  /** Reports an error in a text: the causes joined by ",", and "药物原理-" or a kind of entry before its name. */
  'POST /explore/addWrongDesc': { body: { type: string; remark: string; name: string }; data: null }
}
