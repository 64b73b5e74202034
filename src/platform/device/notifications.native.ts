/*
 * Schedules, lists, cancels and presents notices through expo-notifications, those the app sets
 * itself as well as those that come by push. Whether a notice is on show, arriving or tapped, its
 * data passes through `dataOf`, so callers get one shape whatever its origin. The id given to
 * `giveNotice` is the system's identifier too, and the one by which `waitingNotices`,
 * `shownNotices` and `cancelNotice` know the notice.
 */
import {
  AndroidImportance,
  addNotificationResponseReceivedListener,
  cancelScheduledNotificationAsync,
  clearLastNotificationResponse,
  getAllScheduledNotificationsAsync,
  getLastNotificationResponse,
  getPermissionsAsync,
  getPresentedNotificationsAsync,
  type NotificationRequest,
  type NotificationResponse,
  requestPermissionsAsync,
  SchedulableTriggerInputTypes,
  scheduleNotificationAsync,
  setNotificationChannelAsync,
  setNotificationHandler,
} from 'expo-notifications'

import type * as Browser from './notifications'

export const GIVES_NOTICES: typeof Browser.GIVES_NOTICES = true

/**
 * The trigger may be null, and not each kind has a `type`, hence both checks before the
 * comparison.
 */
const pushOf = ({ trigger }: NotificationRequest) =>
  trigger && 'type' in trigger && trigger.type === 'push' ? trigger : undefined

/** What a push brings stands in its payload alone where the system has drawn it. */
const dataOf = (request: NotificationRequest): Browser.NoticeData => {
  const push = pushOf(request)
  // Later spreads win, so the notice's own content data overrides a payload entry of the same key.
  // For a notice that is no push, the first two are undefined and add nothing.
  return { ...push?.payload, ...push?.remoteMessage?.data, ...request.content.data }
}

export const noticePermission: typeof Browser.noticePermission = getPermissionsAsync

export const askNoticePermission: typeof Browser.askNoticePermission = () =>
  requestPermissionsAsync({ ios: { allowAlert: true, allowSound: true, allowBadge: false } })

export const keepNoticeChannel: typeof Browser.keepNoticeChannel = async ({ id, name }) => {
  await setNotificationChannelAsync(id, { name, importance: AndroidImportance.DEFAULT, sound: 'default' })
}

/** The phone takes a text's direction from its first letter, which may be that of a Latin name. */
const inArabic = (text: string) => text && `\u200F${text}`

export const giveNotice: typeof Browser.giveNotice = async (
  { id: identifier, title, body, data },
  channelId,
  at,
) => {
  // Without a time the trigger is null, which shows the notice at once.
  const trigger = at === undefined ? null : { type: SchedulableTriggerInputTypes.DATE, date: at, channelId }
  // An empty title or body stays empty, as `inArabic` puts its direction mark only before real
  // text.
  await scheduleNotificationAsync({
    identifier,
    content: { title: inArabic(title), body: inArabic(body), data: { ...data } },
    trigger: trigger as Parameters<typeof scheduleNotificationAsync>[0]['trigger'],
  })
}

export const waitingNotices: typeof Browser.waitingNotices = async () =>
  (await getAllScheduledNotificationsAsync()).map(({ identifier }) => identifier)

export const shownNotices: typeof Browser.shownNotices = async () =>
  (await getPresentedNotificationsAsync()).flatMap(({ request }) =>
    request ? { id: request.identifier, data: dataOf(request) } : [],
  )

export const cancelNotice: typeof Browser.cancelNotice = cancelScheduledNotificationAsync

export const presentNotices: typeof Browser.presentNotices = (isPresented) =>
  setNotificationHandler({
    async handleNotification({ request }) {
      // The caller's one answer decides banner and list alike. This handler is asked only while
      // the app is in front, and there a notice makes no sound.
      const isShown = isPresented({ data: dataOf(request), isPush: pushOf(request) !== undefined })
      return {
        shouldShowBanner: isShown,
        shouldShowList: isShown,
        shouldPlaySound: false,
        shouldSetBadge: false,
      }
    },
  })

export const onNoticeTap: typeof Browser.onNoticeTap = (listener) => {
  const tell = ({ notification }: NotificationResponse) => {
    // The system would tell of the same tap again at the next start.
    clearLastNotificationResponse()
    listener(dataOf(notification.request))
  }
  // The tap that started the app came before there was a listener, so it is fetched here. The
  // listener may therefore be called before `onNoticeTap` returns.
  const first = getLastNotificationResponse()
  if (first) tell(first)
  const subscription = addNotificationResponseReceivedListener(tell)
  return () => subscription.remove()
}
