import { rowsOf } from '../../../entities/rowsOf.ts'
import type { Records } from '../../../entities/storeRecords.ts'

/** Languages, countries, states and currencies of the region. */
export const regionRecords: Records = {
  Language: rowsOf('lang_code lang_name1 lang_name2 iso_639_1 iso_639_2 lang_sorting', [
    ['en', 'English', 'English', 'en', 'eng', 1],
    ['th', 'Thai', 'ไทย', 'th', 'tha', 2],
    ['zh', 'Chinese', '中文', 'zh', 'zho', 3],
  ]),
  Country: rowsOf('cnty_code cnty_name1 cnty_name2', [
    ['MY', 'Malaysia', '马来西亚'],
    ['TH', 'Thailand', 'ประเทศไทย'],
    ['SG', 'Singapore', '新加坡'],
    ['BN', 'Brunei', '文莱'],
    ['CN', 'China', '中国'],
    ['ID', 'Indonesia', '印度尼西亚'],
    ['VN', 'Vietnam', '越南'],
  ]),
  State: rowsOf('stte_code stte_name1 stte_country', [
    ['JHR', 'Johor', 'MY'],
    ['KDH', 'Kedah', 'MY'],
    ['KTN', 'Kelantan', 'MY'],
    ['KUL', 'Kuala Lumpur', 'MY'],
    ['LBN', 'Labuan', 'MY'],
    ['MLK', 'Melaka', 'MY'],
    ['NSN', 'Negeri Sembilan', 'MY'],
    ['PHG', 'Pahang', 'MY'],
    ['PJY', 'Putrajaya', 'MY'],
    ['PLS', 'Perlis', 'MY'],
    ['PNG', 'Penang', 'MY'],
    ['PRK', 'Perak', 'MY'],
    ['SBH', 'Sabah', 'MY'],
    ['SGR', 'Selangor', 'MY'],
    ['SWK', 'Sarawak', 'MY'],
    ['TRG', 'Terengganu', 'MY'],
    ['BKK', 'Bangkok', 'TH'],
    ['CMI', 'Chiang Mai', 'TH'],
    ['SKA', 'Songkhla', 'TH'],
  ]),
  // Rates to begin with; the company keeps its own.
  Currency: rowsOf('crcy_code crcy_name1 crcy_rate', [
    ['MYR', 'Malaysian Ringgit', '1'],
    ['THB', 'Thai Baht', '0.13'],
    ['SGD', 'Singapore Dollar', '3.25'],
    ['CNY', 'Chinese Yuan', '0.59'],
    ['USD', 'US Dollar', '4.2'],
  ]),
}
