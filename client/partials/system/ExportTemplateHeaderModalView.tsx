// In a slide the form differs only by its buttons.
export { default } from './ExportTemplateHeaderEntryView.tsx'
