/**
 * The web app was installed and runs in a window of its own: from the home screen of a phone or tablet, or on a desktop.
 * Such a window keeps the application's files and starts without a connection. Without HTTPS a browser offers neither.
 */
export const isInstalledWindow = (): boolean =>
  Boolean(globalThis.isSecureContext) &&
  ((navigator as { standalone?: boolean }).standalone === true || matchMedia('(display-mode: standalone)').matches)
