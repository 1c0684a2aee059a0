const under = '/HumanResource/Transaction'

/** The screens of clocking, whose rights its calls ask for. */
export const clockRoutes = {
  phone: `${under}/TimeAttendance`,
  phoneQr: `${under}/TimeAttendanceQR`,
  station: `${under}/TimeAttendanceQRStation`,
  tablet: `${under}/TimeAttendanceQRStationMobile`,
  adjustment: `${under}/TimeAttendanceAdjustment`,
  faces: `${under}/FaceRegistration`,
  facesMobile: `${under}/FaceRegistrationMobile`,
} as const
