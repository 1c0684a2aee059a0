/*
 * Checks that a body whose reply is already destroyed when `countBody` is called does not stay
 * counted: after ten of them, another from the same sender with an open reply must pass without
 * throwing.
 */
import { IncomingMessage, ServerResponse } from 'node:http'
import { Socket } from 'node:net'
import type { FastifyReply } from 'fastify'
import { test } from 'vitest'
import type { Session } from '../core/call.ts'
import { countBody } from './limitBodies.ts'

test('Long bodies that were broken off while their sender was looked up keep him from sending no others', () => {
  const sender = { company: { id: 1 }, userNo: 1 } as Session
  const newReply = () => ({ raw: new ServerResponse(new IncomingMessage(new Socket())) }) as unknown as FastifyReply
  for (let turn = 0; turn < 10; turn++) {
    const reply = newReply()
    reply.raw.destroy()
    countBody(sender, 30_000_000, reply)
  }
  countBody(sender, 30_000_000, newReply())
})
