const punctuation = '-=!@#$%^&*()_+[]\\{}|;\':",./<>?'
const letters = 'abcdefghijklmnopqrstuvwxyz'
const thai = Array.from({ length: 0x0e5c - 0x0e01 }, (_, index) => 0x0e01 + index)
  .filter((code) => code < 0x0e3b || code > 0x0e3e)
  .map((code) => String.fromCharCode(code))
  .join('')

/** All that a Bluetooth printer has to know. */
export const TEST_TEXT = ['1234567890', punctuation, letters + letters.toUpperCase(), `${thai}ทดสอบพิมพ์อักษรที่รู้`].join(
  '\n',
)

/** All that a printer built into a handset has to know. */
export const TEST_TEXT2 = [
  '1234567890',
  punctuation,
  letters,
  letters.toUpperCase(),
  '子(鼠)丑(牛)寅(虎)卯(兔)辰(龙)巳(蛇)午(马)未(羊)申(猴)酉(鸡)戌(狗)亥(猪)',
  '子(鼠)醜(牛)寅(虎)卯(兔)辰(龍)巳(蛇)午(馬)未(羊)申(猴)酉(雞)戌(狗)亥(豬)',
].join('\n')
