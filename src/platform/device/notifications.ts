/**
 * The notices that the phone gives by itself, at once or at a later hour, also while the app is closed. A browser gives
 * none. In tests a recorder stands in for the phone, and so it does in a journey that puts one on its page.
 */
import { now } from './clock'

/** Carried by a notice, and given back when it is tapped. It comes from outside: a push brings its own. */
export type NoticeData = { readonly [name: string]: unknown }

export type LocalNotice = {
  readonly id: string
  readonly title: string
  readonly body: string
  readonly data: NoticeData
}

export type NoticePermission = {
  readonly granted: boolean
  /** The system lets an app ask only so often. */
  readonly canAskAgain: boolean
}

export type NoticeChannel = { readonly id: string; readonly name: string }

/** One that reaches the phone while the app runs. */
export type ArrivingNotice = { readonly data: NoticeData; readonly isPush: boolean }

/** One that stands in the phone's tray. */
export type ShownNotice = { readonly id: string; readonly data: NoticeData }

export type NoticeRecorder = {
  permission: NoticePermission
  /** What the user answers when he is asked. */
  grantsWhenAsked: boolean
  /** By their ids: those of a later time wait, the others are shown. */
  readonly notices: Record<string, LocalNotice & { readonly at: number }>
  isPresented?: (notice: ArrivingNotice) => boolean
  /** Taps a notice. */
  tap?: (data: NoticeData) => void
}

declare global {
  var noticeRecorder: NoticeRecorder | undefined
}

export function newRecorder(): NoticeRecorder {
  return { permission: { granted: true, canAskAgain: true }, grantsWhenAsked: true, notices: {} }
}

const recorder = globalThis.noticeRecorder ?? ('document' in globalThis ? undefined : newRecorder())
globalThis.noticeRecorder = recorder

/** Where it is false, nothing else here does anything, and nothing is to be offered. */
export const GIVES_NOTICES: boolean = recorder !== undefined

const REFUSED: NoticePermission = { granted: false, canAskAgain: false }

const recorded = () => Object.values(recorder?.notices ?? {})

export async function noticePermission(): Promise<NoticePermission> {
  return recorder?.permission ?? REFUSED
}

/** For banners and sounds; the number on the app's icon is left alone. */
export async function askNoticePermission(): Promise<NoticePermission> {
  if (recorder) recorder.permission = { granted: recorder.grantsWhenAsked, canAskAgain: false }
  return noticePermission()
}

/** Makes the channel, or renames it. Only Android has them. */
export async function keepNoticeChannel(_channel: NoticeChannel): Promise<void> {}

/** Without a time it is shown at once. One with the same id is replaced. */
export async function giveNotice(notice: LocalNotice, _channel: string, at: number = now()): Promise<void> {
  if (recorder) recorder.notices[notice.id] = { ...notice, at }
}

/** The ids of those that are still to come. */
export async function waitingNotices(): Promise<readonly string[]> {
  return recorded().flatMap(({ id, at }) => (at > now() ? id : []))
}

export async function shownNotices(): Promise<readonly ShownNotice[]> {
  return recorded().filter(({ at }) => at <= now())
}

/** Takes back one that is still to come. */
export async function cancelNotice(id: string): Promise<void> {
  if ((await waitingNotices()).includes(id)) delete recorder?.notices[id]
}

/** The one rule for all that arrives while the app runs: whether it is shown. None of them makes a sound. */
export function presentNotices(isPresented: (notice: ArrivingNotice) => boolean): void {
  if (recorder) recorder.isPresented = isPresented
}

/** Hears of the tap that started the app as well. */
export function onNoticeTap(listener: (data: NoticeData) => void): () => void {
  if (recorder) recorder.tap = listener
  return () => {
    if (recorder?.tap === listener) recorder.tap = undefined
  }
}
