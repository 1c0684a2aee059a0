import { deviceShell } from './deviceShell.ts'

/** Shows the picture of a data address by itself: in the device's viewer, or in a window that bears its title. */
export async function showPicture(address: string, title: string): Promise<void> {
  if (deviceShell.isDeviceShellApp()) {
    const bytes = Uint8Array.from(atob(address.split(',')[1]!), (character) => character.charCodeAt(0))
    return deviceShell.saveFileToDevice(new Blob([bytes], { type: 'image/png' }), 'picture.png')
  }
  const page = window.open()?.document
  if (!page) return
  page.title = title
  page.body.append(Object.assign(page.createElement('img'), { src: address, alt: title }))
}
