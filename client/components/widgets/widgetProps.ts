/** What every widget of the main page takes. */
export interface WidgetProps {
  /** Number of the widget in the catalogue. */
  widgetNo: number
  /** The user's own settings; empty when he has none. */
  configs: Readonly<Record<string, unknown>>
}
