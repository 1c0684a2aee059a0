import { when } from 'mobx'
import { matchRoute } from '../../common/routes/matchRoute.ts'
import { ask } from './ask.ts'
import type { FailurePolicy, HttpFailure } from './http.ts'
import { notices } from './notices.ts'
import { root } from './root.ts'
import { redirect, route } from './router.ts'

/**
 * What every failed call meets before its caller: without a reply the user may try again, after a fault that the
 * service describes he may start the application anew. Everything else, and everything while a screen has switched the policy
 * off, goes on to the caller. Calls that fail while a notice is open wait for the same answer.
 */
export const failurePolicy: FailurePolicy = async (failure, again) => {
  if (root.preventInjector) throw failure
  if (failure.status === -1) {
    if (await askRetry()) return again()
    failure.listing = findListing()
    throw failure
  }
  if (isDescribedFault(failure)) {
    await showFault(failure.data?.error_description ?? '')
    failure.isTold = true
  }
  throw failure
}

/** What the failed call has to say is read first. */
const goToMainPage = () =>
  void when(
    () => !notices.current?.buttons,
    () => redirect('/'),
  )

/** The listing of the records that are entered on the page, if it has one. */
function findListing(): string | undefined {
  const { path, keys } = route
  const listing = `${path
    .split('/')
    .slice(0, keys.length ? -keys.length : undefined)
    .join('/')}Listing`
  return matchRoute(listing)?.entry.path === listing ? listing : undefined
}

const isDescribedFault = ({ status, data }: HttpFailure) =>
  status === 500 && data?.code === 500 && Boolean(data.error && data.error_description)

let retry: Promise<boolean> | undefined
const askRetry = () => {
  retry ??= ask<boolean>('Cannot connect to server. Do you want to retry?', 'warning', [
    { text: 'Retry...', answer: true },
    { text: 'Abort', danger: true, answer: false, after: goToMainPage },
  ]).finally(() => {
    retry = undefined
  })
  return retry
}

let fault: Promise<void> | undefined
const showFault = (text: string) => {
  fault ??= ask<void>(text, 'error', [
    { text: 'Reload this page', answer: undefined, after: () => location.reload() },
    // What was typed stays, to be saved later or copied.
    { text: 'Close', answer: undefined },
  ]).finally(() => {
    fault = undefined
  })
  return fault
}
