export const attendanceResources = {}
