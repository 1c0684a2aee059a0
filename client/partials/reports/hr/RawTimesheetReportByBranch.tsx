export { default } from './RawTimesheetReport.tsx'
