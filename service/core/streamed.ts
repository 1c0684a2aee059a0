/** What a handler answers when its reply is too large to hold: the JSON text in parts, made after its transaction. */
export class Streamed {
  readonly parts: AsyncIterable<Buffer | string>

  constructor(parts: Streamed['parts']) {
    this.parts = parts
  }
}
