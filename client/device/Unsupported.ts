/** What was asked for needs a device that this machine is not or does not have. */
export class Unsupported extends Error {
  constructor() {
    super(
      "Device not supported. To save PDFs, install this application from the browser's menu. To print, use a phone or tablet.",
    )
  }
}
