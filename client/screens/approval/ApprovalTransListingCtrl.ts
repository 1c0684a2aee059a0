import { Screen } from '../../core/screen.ts'

/** A screen without work of its own, for a page that only shows. No route names it. */
export default class ApprovalTransListingCtrl extends Screen {}
