import { hmac } from '@noble/hashes/hmac.js'
import { sha1 } from '@noble/hashes/legacy.js'
import type { Service } from './demoServices.ts'

interface Answer {
  result: { voice_text_str: string }
}

/** What the page uses of the speech service's web client. */
export interface Recogniser {
  OnRecognitionStart: () => void
  OnSentenceBegin: () => void
  /** the sentence that is being spoken, so far */
  OnRecognitionResultChange: (answer: Answer) => void
  OnSentenceEnd: (answer: Answer) => void
  OnRecognitionComplete: () => void
  OnError: () => void
  start: () => void
  stop: () => void
}
type WithSpeech = typeof globalThis & { WebAudioSpeechRecognizer: new (options: object) => Recogniser }

/** As the service wants its requests signed: HMAC-SHA1 in Base64. Its client waits for no promise. */
export function signRequest(text: string, secretKey: string): string {
  const bytes = (words: string) => new TextEncoder().encode(words)
  return btoa(String.fromCharCode(...hmac(sha1, bytes(secretKey), bytes(text))))
}

export function createRecogniser({ appId, secretId, secretKey }: Service<'speech'>): Recogniser {
  return new (globalThis as WithSpeech).WebAudioSpeechRecognizer({
    appid: appId,
    secretid: secretId,
    engine_model_type: '16k_zh',
    signCallback: (text: string) => signRequest(text, secretKey),
  })
}
