import { type BroadcastRow, ExtendedBroadCastMsg } from '../../../common/actions/notifications/broadCastMsg.ts'
import { openScreen } from '../../core/openScreen.ts'
import { Screen } from '../../core/screen.ts'
import { resource } from '../../core/resource.ts'

/** One broadcast message with its pictures; without a number in the path the newest one. */
export default class BroadCastMsgCtrl extends Screen {
  static refs = ['message', 'pictures']
  /** Nothing until the service has answered; null when there is no such message for the user. */
  message: BroadcastRow | null | undefined = undefined
  /** Paths of the pictures after the server address. */
  pictures: string[] | undefined = undefined

  override async open(): Promise<void> {
    if (!(await openScreen(this, { right: false }))) return
    const { search, getPictures } = resource(ExtendedBroadCastMsg)
    const number = Number(this.context.params.msg_id)
    const [message] = (await search(number ? { msg_id: number } : {})).data.rows
    if (this.closed) return
    this.message = message ?? null
    if (message) this.pictures = (await getPictures({ msg_id: message.msg_id })).data.map(({ picture }) => picture)
  }
}
