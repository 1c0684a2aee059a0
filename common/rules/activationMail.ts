/** What became of the last mail by which a user chooses his first password, as his record keeps it. */
export const activationMail = { waiting: 1, refused: 2, sent: 3, kept: 4 } as const
