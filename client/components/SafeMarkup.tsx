import { Suspense, use } from 'react'

/**
 * What was written in the rich-text editor; all other stored texts are plain.
 * Whatever could run or lead astray is taken out.
 */
export function SafeMarkup({ text }: { text: string }) {
  if (!hasMarkup.test(text)) return text
  return (
    <Suspense>
      <Sanitised text={text} />
    </Suspense>
  )
}

const hasMarkup = /<\/?[a-z]|&(#\d+|#x[\da-f]+|[a-z]+);/i

/** Few texts need it, so it is fetched with the first. */
let purifier: Promise<typeof import('dompurify')> | undefined
const loadPurifier = () => (purifier ??= import('dompurify'))

function Sanitised({ text }: { text: string }) {
  const { default: purify } = use(loadPurifier())
  const __html = purify.sanitize(text, {
    FORBID_TAGS: ['style', 'form', 'input', 'button'],
    FORBID_ATTR: ['style', 'id', 'name'],
  })
  return <span dangerouslySetInnerHTML={{ __html }} />
}
