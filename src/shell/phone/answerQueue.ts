import type { CreatedEntry, CreationAnswer } from '@/contract/native.ts'

/** Something that the shell was asked to create. */
export interface NativeRequest {
  state: 'waiting' | 'givenUp' | 'answered'
  settle: (answer: CreationAnswer) => void
}

/**
 * Matches the shell's answers to the requests. An answer names no request: they come in the order sent.
 *
 * The answer of a request that was given up may be late or lost. While a newer request waits, the next answer could
 * be either's, so it is kept until every request has one, or until the newer one has waited its time: then the older
 * answer was lost. Whatever was created for a request that was given up is removed again.
 */
export class AnswerQueue {
  private requests: NativeRequest[] = []
  private answers: CreationAnswer[] = []
  private latest = { text: '', at: 0 }
  private readonly remove: (created: CreatedEntry[]) => void

  constructor(remove: (created: CreatedEntry[]) => void) {
    this.remove = remove
  }

  /** Call it before the request is sent: a shell may answer within the call. `settle` gets one answer. */
  open(settle: NativeRequest['settle']): NativeRequest {
    const request: NativeRequest = { state: 'waiting', settle }
    this.requests.push(request)
    return request
  }

  /** The shell has answered this very request, as the result of its call. */
  answer(request: NativeRequest, answer: CreationAnswer): void {
    this.latest = { text: JSON.stringify(answer), at: Date.now() }
    this.hand(request, answer)
    this.requests = this.requests.filter((other) => other !== request)
    this.match()
  }

  /** An answer has come through a callback. One that nobody waits for is none of ours. */
  receive(answer: CreationAnswer): void {
    // Some shells say the same thing twice: by the call's result and a callback, or by two callbacks.
    const text = JSON.stringify(answer)
    if (text === this.latest.text && Date.now() - this.latest.at < 1000) return
    if (Array.isArray(answer)) this.latest = { text, at: Date.now() }

    if (this.requests.length) this.answers.push(answer)
    this.match()
  }

  /** The request has waited long enough: it gets the answer that was kept, else "error". */
  giveUp(request: NativeRequest): void {
    if (request.state !== 'waiting') return
    if (this.answers.length) {
      const place = this.requests.indexOf(request)
      this.requests = this.requests.filter(({ state }, index) => state === 'waiting' || index > place)
      const surplus = Math.max(0, this.answers.length - this.requests.length)
      for (const answer of this.answers.splice(0, surplus)) this.discard(answer)
      this.match()
    }
    if (request.state !== 'waiting') return
    request.state = 'givenUp'
    request.settle('error')
  }

  private match(): void {
    while (this.requests.length && this.answers.length) {
      const waiting = this.requests.filter(({ state }) => state === 'waiting').length
      const isClear = waiting === 0 || waiting === this.requests.length || this.answers.length >= this.requests.length
      if (!isClear) return
      this.hand(this.requests.shift()!, this.answers.shift()!)
    }
  }

  private hand(request: NativeRequest, answer: CreationAnswer): void {
    const { state } = request
    request.state = 'answered'
    if (state === 'waiting') request.settle(answer)
    if (state === 'givenUp') this.discard(answer)
  }

  private discard(answer: CreationAnswer): void {
    if (Array.isArray(answer)) this.remove(answer)
  }
}
