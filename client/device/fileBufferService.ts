/** Bytes as texts and pictures: the service sends the bytes of a picture as a list of numbers. */
export const fileBufferService = {
  /** Base64 text of bytes. */
  bufferToBase64(bytes: ArrayLike<number>): string {
    let text = ''
    // One call takes a limited number of arguments.
    for (let start = 0; start < bytes.length; start += 8192)
      text += String.fromCharCode(...Array.prototype.slice.call(bytes, start, start + 8192))
    return btoa(text)
  },

  uInt8Array: (data: ArrayBuffer | ArrayLike<number>): Uint8Array => new Uint8Array(data as ArrayLike<number>),

  /** Bytes of a text that holds one byte in each character. */
  s2ab: (text: string): ArrayBuffer =>
    Uint8Array.from(text.split(''), (character) => character.charCodeAt(0) & 0xff).buffer,

  /** Base64 text to show after "data:image/jpg;base64,". */
  convertToImage: (data: ArrayBuffer | ArrayLike<number>): string =>
    fileBufferService.bufferToBase64(fileBufferService.uInt8Array(data)),
}
