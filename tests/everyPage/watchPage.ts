/** What the walk can ask a page once `watchPage` has run in it. */
export interface Watched {
  /** Forgets what has come and been drawn so far. */
  forget: () => void
  /** Ends when nothing is under way or busy and the page has stopped changing; answers how often it has changed. */
  settle: () => Promise<number>
  /** All that the page says, to the eye or to a screen reader, and the service's answers that it was made from. */
  read: () => { texts: string[]; answers: string[] }
}

declare global {
  var watched: Watched
}

/** Runs in the browser before the application, so it can use nothing from outside itself. */
export function watchPage(): void {
  let underWay = 0
  let changes = 0
  let answers: string[] = []
  const drawn = new Set<string>()
  const begin = () => {
    underWay++
    return () => {
      underWay--
      changes++
    }
  }

  const fetchUnwatched = window.fetch
  window.fetch = async (...request) => {
    const end = begin()
    try {
      const reply = await fetchUnwatched(...request)
      const text = await reply.clone().text()
      if (reply.url.includes('/api/')) answers.push(text)
      return reply
    } finally {
      end()
    }
  }
  // oxlint-disable-next-line typescript/unbound-method
  const [{ transaction }, { fillText }] = [IDBDatabase.prototype, CanvasRenderingContext2D.prototype]
  IDBDatabase.prototype.transaction = function (...asked) {
    const begun = transaction.apply(this, asked)
    const end = begin()
    for (const ending of ['complete', 'abort']) begun.addEventListener(ending, end)
    return begun
  }
  CanvasRenderingContext2D.prototype.fillText = function (...asked) {
    if (this.canvas.isConnected) drawn.add(String(asked[0]))
    fillText.apply(this, asked)
  }
  new MutationObserver(() => changes++).observe(document, { subtree: true, childList: true })

  const isBusy = () =>
    underWay > 0 ||
    !document.querySelector('main > *') ||
    document.querySelector('[role=progressbar]:not([aria-valuenow]), [aria-busy=true], [data-waiting]')
  const nextFrame = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))

  globalThis.watched = {
    forget() {
      answers = []
      drawn.clear()
    },
    async settle() {
      const patience = performance.now() + 60_000
      for (let calm = 0; calm < 2; ) {
        if (performance.now() > patience) throw new Error(`${location.hash} does not come to rest.`)
        const before = changes
        // A text that is fading in has too little contrast.
        const running = document
          .getAnimations()
          .filter(({ playState, effect }) => playState === 'running' && effect?.getTiming().iterations !== Infinity)
        for (const animation of running) animation.finish()
        changes += running.length
        await nextFrame()
        calm = changes === before && !isBusy() ? calm + 1 : 0
      }
      return changes
    },
    read() {
      const texts = new Set([document.title, ...drawn])
      const spoken = ['placeholder', 'title', 'alt', 'aria-label', 'aria-description', 'aria-valuetext', 'data-label']
      // Receipts say that they are English, as on paper.
      for (const element of document.body.querySelectorAll(':not(script, noscript, style, article[lang=en] *)')) {
        for (const name of spoken) texts.add(element.getAttribute(name) ?? '')
        const own = [...element.childNodes].map((node) => (node instanceof Text ? node.data : ' '))
        texts.add(own.join(''))
        if (element.matches('textarea, input:not([type=hidden], [type=checkbox], [type=radio], [type=password])'))
          texts.add((element as HTMLInputElement).value)
      }
      return { texts: [...texts], answers }
    },
  }
}
