/*
 * Checks matchRoute against the program's real routes, so renaming or reordering these can break a
 * case. The first table pins the pattern, decoded values and key order of paths that match; the
 * second lists near misses that must give undefined.
 */
import { describe, expect, it } from 'vitest'
import { matchRoute } from './matchRoute.ts'

describe('matchRoute', () => {
  // Segments are split before they are decoded, so "R%26D%2FLab" stays one value despite its
  // slash, and "50%", which can't be decoded, is kept as it stands.
  it.each<[string, string, Record<string, string>]>([
    ['/', '/', {}],
    ['', '/', {}],
    ['/Login/', '/Login', {}],
    ['/Accounting/Master/Account/7', '/Accounting/Master/Account/:acct_no', { acct_no: '7' }],
    ['/Accounting/Master/Account/7/', '/Accounting/Master/Account/:acct_no', { acct_no: '7' }],
    [
      '/SetupUtilities/UserSetup/Authorization/RoleAuthorization/R%26D%2FLab%20%E0%B8%81/3',
      '/SetupUtilities/UserSetup/Authorization/RoleAuthorization/:role_name1/:role_no',
      { role_name1: 'R&D/Lab ก', role_no: '3' },
    ],
    ['/Login/50%', '/Login/:compCustId', { compCustId: '50%' }],
    [
      '/Reports/Sales/Store/Weekly/ByStore/Detail/4/52/2026',
      '/Reports/Sales/Store/Weekly/ByStore/Detail/:st_no/:week/:year',
      { st_no: '4', week: '52', year: '2026' },
    ],
    // The pattern that stands first takes a deeper screen's path without parameters.
    ['/Reports/Order/Store/Weekly/ByStore/Detail', '/Reports/Order/Store/Weekly/ByStore/:st_no', { st_no: 'Detail' }],
    [
      '/Reports/Sales/Salesman/Today/BySalesman/ByDebtor',
      '/Reports/Sales/Salesman/Today/BySalesman/:slmn_no',
      { slmn_no: 'ByDebtor' },
    ],
  ])('finds %s', (path, pattern, params) => {
    const match = matchRoute(path)
    expect(match?.entry.path).toBe(pattern)
    expect(match?.params).toEqual(params)
    // toEqual ignores the order of an object's properties, so the order of the keys is compared as
    // an array.
    expect(match?.keys).toEqual(Object.keys(params))
  })

  // RefNoStat has four key fields, so three values fit no pattern.
  it.each([
    ['other capitals', '/accounting/master/account'],
    ['a value too many', '/Accounting/Master/Account/1/2'],
    ['a value too few', '/Accounting/Master/RefNoStat/1/2/3'],
    ['an empty value', '/HumanResource/Transaction/WorkSchedule//2026-01-05'],
    ['two closing slashes', '/Login//'],
    ['no leading slash', 'Login'],
    ['an unknown path', '/Reports/Purchase/Salesman/Today'],
  ])('finds nothing for %s', (_, path) => expect(matchRoute(path)).toBeUndefined())
})
