import { deviceShell } from './deviceShell.ts'

/** Shows the picture of an address by itself: in the device's viewer, or in a window that bears its title. */
export async function showPicture(address: string, title: string): Promise<void> {
  if (deviceShell.isDeviceShellApp()) {
    const reply = await fetch(address)
    if (!reply.ok) throw new Error('image not available!')
    const picture = await reply.blob()
    return deviceShell.saveFileToDevice(picture, `picture.${picture.type.split(/[/+]/)[1]}`)
  }
  const page = window.open()?.document
  if (!page) return
  page.title = title
  page.body.append(Object.assign(page.createElement('img'), { src: address, alt: title }))
}
