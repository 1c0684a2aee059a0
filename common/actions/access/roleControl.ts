import { userSetup } from '../../routes/userSetup.ts'
import { action, type } from '../action.ts'
import type { DataReply } from '../replies.ts'

export interface RouteRow {
  route_no: number
  route_name: string
  route_path: string
  route_level: number
  route_left: number
  route_right: number
  route_parent_path?: string | null
  /** Present when the user marked the route as a favourite. */
  Favorite?: { route_no: number }
}

export interface MenuRow {
  route_no: number
  route_parent: number
  /** Number of routes below it; 0 marks a screen. */
  subMenu: number
  /**
   * False for a listing in whose form the user can enter nothing, and for a form whose listing is closed to him; absent
   * where it has none.
   */
  hasTwin?: boolean
  Route: RouteRow
}

export interface RoutePermission {
  /** "1" means read only; any other text full rights. */
  role_permission: string
  route_no: number
  Route: RouteRow
}

/** A route with the roles that may open it, their numbers joined by commas. */
export interface RouteAuthRow extends RouteRow {
  route_parent: number
  roles: string
  /**
   * What the role that was asked for has there, or would get back: "1" is read-only, "2" full. Null on menus and where
   * it never had anything.
   */
  role_permission?: string | null
}

/** Field definition of a server table, as forms and listings read it. */
export interface ComponentRow {
  cp_fieldname?: string
  cg_group_no?: number
  ComponentGroup?: { cg_group_name: string }
  Component?: ComponentFields
}

export interface ComponentFields {
  cp_tablename: string
  cp_fieldname: string
  cp_type: string
  /** Options of the control as JSON text. */
  cp_options: string | null
  cp_mandatory: number
  cp_readonly: number
  cp_quickmode: number
  cp_listing: number
  ComponentGroupMap?: { cg_group_no: number }
}

const grant = {
  role_no: 'integer',
  route_no: 'integer',
  route_name: 'text?',
  route_path: 'text?',
  /** "1" where it is enough for another screen to read this one. */
  role_permission: 'text?',
  /** Another screen has to write by this one, so it gets the full right, whatever the role had of it before. */
  is_written: 'flag?',
} as const

export const RoleControl = {
  getSidebar: action({
    method: 'GET',
    path: '/api/Role/Sidebar',
    right: 'signedIn',
    reply: type<DataReply<{ Route: { route_name: string; route_path: string } }>>(),
  }),
  getAllAuth: action({
    method: 'GET',
    path: '/api/Role/Menu/CheckAuth/:role_no',
    right: { routes: [userSetup.grants] },
    input: { role_no: 'integer' },
    reply: type<DataReply<RouteAuthRow>>(),
  }),
  updateRoleRouteMap: action({
    method: 'PUT',
    path: '/api/RoleRouteMap/UpdateAuth',
    right: { routes: [userSetup.grants], write: true },
    input: { create: [grant], delete: [grant] },
    reply: type<{ result: boolean }>(),
  }),
  getGridMenu: action({
    method: 'GET',
    path: '/api/Role/Menu/Grid/:route_level/:route_left/:route_right',
    right: 'signedIn',
    input: { route_level: 'integer?', route_left: 'integer?', route_right: 'integer?' },
    reply: type<DataReply<MenuRow>>(),
  }),
  getRouteByRole: action({
    method: 'GET',
    path: '/api/Role/MenuByRole',
    right: 'signedIn',
    reply: type<DataReply<{ route_path: string; route_name: string }>>(),
  }),
  getRoute: action({
    method: 'GET',
    path: '/api/Role/Access/Route/:route_path',
    right: 'signedIn',
    input: { route_path: 'text' },
    reply: type<DataReply<RoutePermission>>(),
  }),
  getGroup: action({
    method: 'GET',
    path: '/api/Role/Group/:tablename',
    right: 'signedIn',
    input: { tablename: 'text' },
    reply: type<DataReply<ComponentRow>>(),
  }),
  getDataEntry: action({
    method: 'GET',
    path: '/api/Role/DataEntry/:tablename',
    right: 'signedIn',
    input: { tablename: 'text' },
    reply: type<DataReply<ComponentRow>>(),
  }),
  getSearchList: action({
    method: 'GET',
    path: '/api/Role/SearchList/:tablename',
    right: 'signedIn',
    input: { tablename: 'text' },
    reply: type<DataReply<ComponentRow>>(),
  }),
  getDataListing: action({
    method: 'GET',
    path: '/api/Role/DataListing/:tablename',
    right: 'signedIn',
    input: { tablename: 'text' },
    reply: type<DataReply<ComponentRow>>(),
  }),
}
