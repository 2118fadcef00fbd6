/** Temporary credentials of the object store, for one transfer. */
export interface TmpSecret {
  tmpSecretId: string
  tmpSecretKey: string
  sessionToken: string
}

export interface TmpSecretEndpoints {
  'POST /tmpSecret/getTmpSecret': { query: { bucketName: string; region: string }; data: TmpSecret }
}
