import { PlainButton } from '../PlainButton.tsx'
import classes from './PlainPage.module.css'

interface Props {
  title: string
  text: string
  button: string
  press: () => void
}

/** One sentence and one way on, in place of a page. */
export const PlainPage = ({ title, text, button, press }: Props) => (
  <section className={classes.page}>
    <h1 className={classes.title}>{title}</h1>
    <p className={classes.text}>{text}</p>
    <PlainButton data-autofocus onClick={press}>
      {button}
    </PlainButton>
  </section>
)
