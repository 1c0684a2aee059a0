import { isInstalledWindow } from '../device/isInstalledWindow.ts'
import { root } from './root.ts'

/** True where PDF files are made for the user: on a device, and in the window of the web app installed on a desktop. */
export const makesPdf = (): boolean => root.isDeviceShell || isInstalledWindow()
