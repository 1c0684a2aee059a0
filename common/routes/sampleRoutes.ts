/*
 * Builds the rows of the sample pages from a short table of names by section, then adds written
 * rows whose page or screen doesn't follow the pattern. The route table adds all of these after it
 * has filled in its menus, so no menu is made for a section such as "/Sample/Component".
 */
import type { ScreenRow } from './ownScreens.ts'

/**
 * Exactly one blank parts the names; a second would make an empty name. "PieChart" under "Report"
 * gives the path "/Sample/Report/PieChart" and the page "sample/report/PieChartView": only the
 * section is put in lower case, and only for the page.
 */
const samples: Record<string, string> = {
  Layout: 'Layer Grid',
  Form: 'Form Button Modal Tab Panel',
  Font: 'Typography',
  Report: 'LineChart MultiBarChart PieChart ScatterChart',
  Component:
    'DataListing DataEntry PageSlide DatePicker CalendarPicker NumberBox RadioBox TextBox TreeViewMenu GridViewMenu ViewSwitchableMenu TagInput TextArea CheckBox Picture Password Print QrStation ToggleButton',
  Glyphicon:
    'Action Alert Player Communication Content Device Editor File Hardware Image Maps Navigation Notification Social Toggle',
}

/** The component gallery: one sample page for each control and layout. */
export const sampleRoutes: readonly ScreenRow[] = [
  ['/Sample', 'sample/SampleView', 'SampleCtrl'],
  ...Object.entries(samples).flatMap(([section, names]) =>
    names
      .split(' ')
      .map(
        (name): ScreenRow => [
          `/Sample/${section}/${name}`,
          `sample/${section.toLowerCase()}/${name}View`,
          'SampleCtrl',
        ],
      ),
  ),
  ['/Sample/Component/SelectBox', 'sample/component/SelectView', 'SampleCtrl'],
  ['/Sample/Component/RangeView', 'sample/form/RangeView', 'SampleCtrl'],
  ['/Sample/Component/MultipleFilter', 'sample/component/MultipleFilterboxView', 'SampleCtrl'],
  ['/Sample/Component/FileUpload', 'sample/component/FileUpload', 'SampleCtrl'],
  ['/Sample/Component/MenuView', 'sample/component/MenuView', 'SampleCtrl'],
  ['/Sample/Component/GridTable', 'sample/component/GridTableView', 'GridTableCtrl'],
  ['/Sample/Component/DataListings', 'sample/component/DataListingsView', 'DataListingCtrl'],
]
