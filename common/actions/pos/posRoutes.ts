/** The routes whose holders may call on the till. */
export const posRoutes = {
  start: '/MobilePOS/MobilePOS',
  registration: '/MobilePOS/MobilePOSCashRegisterMaster',
  opening: '/MobilePOS/MobilePosCashRegStart',
  entry: '/MobilePOS/MobilePosEntry',
  mapping: '/MobilePOS/MobilePOSStoreMapping',
  mappings: '/MobilePOS/MobilePOSStoreMappingListing',
  bills: '/MobilePOS/MobilePOSList',
  bill: '/MobilePOS/MobilePOSList/Detail',
  closings: '/Reports/POSSalesReport/ClosingReport',
  closing: '/Reports/POSSalesReport/ClosingReport/Detail',
} as const
