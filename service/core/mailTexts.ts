export type Language = 'en' | 'th' | 'zh'

/** Kinds of mail that carry one link. */
export type LinkKind = 'activation' | 'reset' | 'email'

/**
 * The first link of a company whose name nobody has vouched for yet has a text of its own. `moved` goes to a user's former
 * address and carries none.
 */
type MailKind = LinkKind | 'registration' | 'moved'

export interface MailText {
  subject: string
  text: string
}

/** Short mails: who, what for, the link, how long it is good. */
const texts: Readonly<Record<Language, Readonly<Record<MailKind, MailText>>>> = {
  en: {
    registration: {
      subject: 'Set your KestrovaERP password',
      text: 'Hello,\n\nA company was registered at KestrovaERP with this e-mail address. Its company id is {{custId}}, and your user name is {{login}}. Choose your password here:\n\n{{link}}\n\nThe link is valid for {{hours}} hours. Afterwards you sign in at:\n\n{{signIn}}\n\nIf you did not register it, please ignore this e-mail.',
    },
    activation: {
      subject: 'Set your KestrovaERP password',
      text: 'Hello {{name}},\n\nAn account at {{company}} (company id {{custId}}) is ready for you. Your user name is {{login}}. Choose your password here:\n\n{{link}}\n\nThe link is valid for {{hours}} hours. Afterwards you sign in at:\n\n{{signIn}}',
    },
    reset: {
      subject: 'Choose a new KestrovaERP password',
      text: 'Hello {{name}},\n\nChoose a new password for the user {{login}} at {{company}} here:\n\n{{link}}\n\nThe link is valid for {{hours}} hours. If you did not ask for it, please ignore this e-mail.\n\nYou sign in at:\n\n{{signIn}}',
    },
    email: {
      subject: 'Confirm your new e-mail address',
      text: 'Hello {{name}},\n\nConfirm that KestrovaERP may use this address for your account at {{company}}:\n\n{{link}}\n\nThe link is valid for {{hours}} hours.',
    },
    moved: {
      subject: 'Your KestrovaERP e-mail address was changed',
      text: 'Hello {{name}},\n\nThe user {{login}} at {{company}} now has another e-mail address.\n\nIf you did not ask for this, please tell your administrator at once.',
    },
  },
  th: {
    registration: {
      subject: 'ตั้งรหัสผ่าน KestrovaERP ของคุณ',
      text: 'เรียน ผู้ลงทะเบียน\n\nมีการลงทะเบียนบริษัทใน KestrovaERP ด้วยอีเมลนี้ รหัสบริษัทคือ {{custId}} และชื่อผู้ใช้ของคุณคือ {{login}} กรุณาตั้งรหัสผ่านที่นี่:\n\n{{link}}\n\nลิงก์นี้ใช้ได้ {{hours}} ชั่วโมง จากนั้นเข้าสู่ระบบได้ที่:\n\n{{signIn}}\n\nหากคุณไม่ได้ลงทะเบียน กรุณาเพิกเฉยต่ออีเมลนี้',
    },
    activation: {
      subject: 'ตั้งรหัสผ่าน KestrovaERP ของคุณ',
      text: 'เรียน คุณ{{name}}\n\nบัญชีของคุณที่ {{company}} (รหัสบริษัท {{custId}}) พร้อมใช้งานแล้ว ชื่อผู้ใช้ของคุณคือ {{login}} กรุณาตั้งรหัสผ่านที่นี่:\n\n{{link}}\n\nลิงก์นี้ใช้ได้ {{hours}} ชั่วโมง จากนั้นเข้าสู่ระบบได้ที่:\n\n{{signIn}}',
    },
    reset: {
      subject: 'ตั้งรหัสผ่าน KestrovaERP ใหม่',
      text: 'เรียน คุณ{{name}}\n\nกรุณาตั้งรหัสผ่านใหม่สำหรับผู้ใช้ {{login}} ที่ {{company}} ที่นี่:\n\n{{link}}\n\nลิงก์นี้ใช้ได้ {{hours}} ชั่วโมง หากคุณไม่ได้ขอ กรุณาเพิกเฉยต่ออีเมลนี้\n\nเข้าสู่ระบบได้ที่:\n\n{{signIn}}',
    },
    email: {
      subject: 'ยืนยันอีเมลใหม่ของคุณ',
      text: 'เรียน คุณ{{name}}\n\nกรุณายืนยันให้ KestrovaERP ใช้อีเมลนี้กับบัญชีของคุณที่ {{company}}:\n\n{{link}}\n\nลิงก์นี้ใช้ได้ {{hours}} ชั่วโมง',
    },
    moved: {
      subject: 'อีเมล KestrovaERP ของคุณถูกเปลี่ยนแล้ว',
      text: 'เรียน คุณ{{name}}\n\nผู้ใช้ {{login}} ที่ {{company}} ใช้อีเมลอื่นแล้ว\n\nหากคุณไม่ได้ขอเปลี่ยน กรุณาแจ้งผู้ดูแลระบบทันที',
    },
  },
  zh: {
    registration: {
      subject: '设置您的 KestrovaERP 密码',
      text: '您好：\n\n有人用此电子邮箱在 KestrovaERP 注册了公司，公司编号是 {{custId}}，您的用户名是 {{login}}。请在此设置密码：\n\n{{link}}\n\n链接在 {{hours}} 小时内有效。之后请在此登录：\n\n{{signIn}}\n\n如非本人操作，请忽略此邮件。',
    },
    activation: {
      subject: '设置您的 KestrovaERP 密码',
      text: '{{name}}，您好：\n\n您在{{company}}（公司编号 {{custId}}）的账户已开通，用户名是 {{login}}。请在此设置密码：\n\n{{link}}\n\n链接在 {{hours}} 小时内有效。之后请在此登录：\n\n{{signIn}}',
    },
    reset: {
      subject: '重设 KestrovaERP 密码',
      text: '{{name}}，您好：\n\n请在此为{{company}}的用户 {{login}} 设置新密码：\n\n{{link}}\n\n链接在 {{hours}} 小时内有效。如非本人操作，请忽略此邮件。\n\n登录地址：\n\n{{signIn}}',
    },
    email: {
      subject: '确认您的新电子邮箱',
      text: '{{name}}，您好：\n\n请确认 KestrovaERP 可将此地址用于您在{{company}}的账户：\n\n{{link}}\n\n链接在 {{hours}} 小时内有效。',
    },
    moved: {
      subject: '您的 KestrovaERP 电子邮箱已更改',
      text: '{{name}}，您好：\n\n{{company}}的用户 {{login}} 已改用另一个电子邮箱。\n\n如非本人操作，请立即告知管理员。',
    },
  },
}

/** The mail of a kind with its values filled in. */
export function writeMail(
  language: Language,
  kind: MailKind,
  values: Readonly<Record<string, string>> & { company: string; login: string },
): MailText {
  const { subject, text } = texts[language][kind]
  // In a shop's one mailbox lie the links of all its users.
  return { subject: `${addCompany(subject, values.company)} · ${values.login}`, text: fill(text, values) }
}

/** Mail programs lay mails of one subject together: whoever works for two companies would open only the last one. */
export const addCompany = (subject: string, company: string): string => `${subject} · ${company}`

const codeTexts: Readonly<Record<Language, string>> = {
  en: '{{password}} is your KestrovaERP code. It is valid for {{minutes}} minutes.',
  th: '{{password}} คือรหัส OTP ของ KestrovaERP ใช้ได้ {{minutes}} นาที',
  zh: '{{password}} 是您的 KestrovaERP 验证码，{{minutes}} 分钟内有效。',
}

/** The text message that carries a one-time password. */
export const writeCode = (language: Language, password: string, minutes: number): string =>
  fill(codeTexts[language], { password, minutes: String(minutes) })

const fill = (text: string, values: Readonly<Record<string, string>>) =>
  text.replace(/\{\{(\w+)\}\}/g, (_, name: string) => values[name] ?? '')

/** The first language of a browser's wishes that mails are written in. */
export const readLanguage = (wishes: string | undefined): Language =>
  (/\b(en|th|zh)\b/.exec(wishes ?? '')?.[1] as Language | undefined) ?? 'en'
