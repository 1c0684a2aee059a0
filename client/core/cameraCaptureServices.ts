let picture = ''

/** Hands a picture from a camera control to the page that shows it over the whole screen. It lives in memory only. */
export const cameraCaptureServices = {
  addImg(address: string): void {
    picture = address
  },
  getImg: (): string => picture,
}
