/** Whether the device draws Chinese by itself. A missing character is drawn as a box that is seldom square and always the same. */
export function hasChineseFont(): boolean {
  const size = 16
  const pen = document.createElement('canvas').getContext('2d', { willReadFrequently: true })
  if (!pen) return false
  pen.font = `${size}px sans-serif`
  // Only the simplified script has these two.
  const [one, other] = ['们', '这'].map((character) => {
    pen.clearRect(0, 0, 2 * size, 2 * size)
    pen.fillText(character, 0, size)
    return pen.getImageData(0, 0, 2 * size, 2 * size).data.join()
  })
  return one !== other && Math.round(pen.measureText('们').width) === size
}
