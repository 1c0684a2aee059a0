import type { SampleGroup } from './sample.ts'
import styles from './samples.module.css'

const sizes = [26, 20, 16, 14, 13, 12]

const Headings = ({ secondary }: { secondary?: string }) =>
  sizes.map((size, at) => {
    const Heading = `h${at + 1}` as 'h1'
    return (
      <Heading key={size} style={{ fontSize: size, lineHeight: 1.5, margin: '4px 0' }}>
        h{at + 1}. Semibold {size}px {secondary && <small>{secondary}</small>}
      </Heading>
    )
  })

const Typography = () => (
  <div className={styles.type}>
    <Headings />
    <Headings secondary="Secondary text" />
    <p>ลูกหนี้ ยอดคงเหลือ · 应收账款 余额 · 1,234.50</p>
  </div>
)

export const fontSamples: SampleGroup = { Typography: { title: 'Typography', Content: Typography } }
