/** Notices that the web service sends to a phone, and the phone that takes none. */
import type { NoticeData } from './notifications'

export type PushMessage = {
  readonly data: NoticeData
  readonly title?: string
  readonly body?: string
}

type Unsubscribe = () => void

export type Push = {
  /** The name under which the service reaches this phone. */
  readonly token: () => Promise<string | undefined>
  /** From then on nothing reaches the phone, whoever still knows the old token. */
  readonly deleteToken: () => Promise<void>
  readonly onToken: (listener: (token: string) => void) => Unsubscribe
  /** While the app is in front; the system shows nothing then. */
  readonly onMessage: (listener: (message: PushMessage) => void) => Unsubscribe
  /** A tap on one in the tray that brought the app to the front. */
  readonly onOpened: (listener: (message: PushMessage) => void) => Unsubscribe
  /** The one whose tap started the app. */
  readonly thatLaunched: () => Promise<PushMessage | undefined>
}

const never = () => () => {}

export const NO_PUSH: Push = {
  token: async () => undefined,
  deleteToken: async () => {},
  onToken: never,
  onMessage: never,
  onOpened: never,
  thatLaunched: async () => undefined,
}
