import { deviceShell } from '../deviceShell.ts'
import { isInstalledWindow } from '../isInstalledWindow.ts'

/** True where PDF files are made for the user: on a device, and in the window of the web app installed on a desktop. */
export const makesPdf = (): boolean => deviceShell.isDeviceShellApp() || isInstalledWindow()
