import { createServer, type Socket } from 'node:net'

export interface MailServer {
  /** Value of `SMTP_URL`. */
  url: string
  /** Each mail taken, with its address and its decoded text. */
  taken: { to: string; text: string }[]
  /** The most connections that were open at once. */
  most: number
  /** What the server answers to an address in place of taking it, such as "550 No such user". */
  answers: Map<string, string>
  /** Closes the door, and opens it again at the same port. */
  setOpen(isOpen: boolean): Promise<void>
  close(): Promise<void>
}

/** A mail server that takes three connections at once and sends any further one away. */
export async function openMailServer(): Promise<MailServer> {
  const sockets = new Set<Socket>()
  const server = createServer((socket) => {
    sockets.add(socket)
    socket.on('close', () => sockets.delete(socket)).on('error', () => socket.destroy())
    mail.most = Math.max(mail.most, sockets.size)
    if (sockets.size > 3) return void socket.end('421 Too many connections\r\n')
    talk(socket)
  })
  const talk = (socket: Socket) => {
    let [to, content, isData] = ['', '', false]
    const say = (text: string) => socket.write(`${text}\r\n`)
    const hear = (line: string) => {
      if (isData) {
        if (line !== '.') return void (content += `${line}\n`)
        isData = false
        mail.taken.push({ to, text: decode(content) })
        return say('250 Taken')
      }
      if (line.startsWith('RCPT TO')) {
        to = /<(.*)>/.exec(line)![1]!
        return say(mail.answers.get(to) ?? '250 Known')
      }
      if (line !== 'DATA') return line === 'QUIT' ? void socket.end('221 Bye\r\n') : say('250 Well')
      ;[isData, content] = [true, '']
      return say('354 Go on')
    }
    let begun = ''
    socket.setEncoding('utf8').on('data', (part: string) => {
      const lines = (begun + part).split('\r\n')
      begun = lines.pop()!
      lines.forEach(hear)
    })
    say('220 Ready')
  }
  const listen = (port: number) => new Promise<void>((resolve) => server.listen(port, '127.0.0.1', resolve))
  const close = () =>
    new Promise<void>((resolve) => {
      server.close(() => resolve())
      for (const socket of sockets) socket.destroy()
    })
  await listen(0)
  const { port } = server.address() as { port: number }
  const mail: MailServer = {
    url: `smtp://127.0.0.1:${port}?from=erp@kestrova.example`,
    taken: [],
    most: 0,
    answers: new Map(),
    setOpen: (isOpen) => (isOpen ? listen(port) : close()),
    close,
  }
  return mail
}

/** The text of a mail, whichever way it was made fit for the line. */
function decode(content: string): string {
  const [head, ...body] = content.split('\n\n')
  const text = body.join('\n\n')
  if (/base64/i.test(head!)) return Buffer.from(text, 'base64').toString('utf8')
  const bytes = text
    .replace(/=\n/g, '')
    .replace(/=([0-9A-F]{2})/g, (_, hex: string) => String.fromCharCode(parseInt(hex, 16)))
  return /quoted-printable/i.test(head!) ? Buffer.from(bytes, 'latin1').toString('utf8') : text
}
