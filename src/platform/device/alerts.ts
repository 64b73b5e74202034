/** Notices and questions with buttons, shown above everything else. */
import { presentAlert } from './alertDialog'

export type AlertButton = {
  readonly text: string
  readonly style?: 'default' | 'cancel' | 'destructive'
  readonly onPress?: () => void
}

export type Alert = {
  readonly title: string
  readonly message?: string
  /** Three at most: Android draws no more. Without any there is one that only closes. */
  readonly buttons?: readonly AlertButton[]
  /** Only a button closes it. */
  readonly needsAnswer?: boolean
  /** The user closed it without pressing a button. */
  readonly onDismiss?: () => void
}

export type OpenAlert = Alert & {
  readonly buttons: readonly AlertButton[]
  /** Ends it with the button pressed, or with none for a dismissal. Only the first answer counts. */
  readonly answer: (button?: AlertButton) => void
}

const CLOSE: AlertButton = { text: 'حسنًا' }

/** One at a time: on Android a second alert would throw the first away unanswered. */
let queue: readonly OpenAlert[] = []

/** Of the alert on screen. A phone's own alert stays until it is answered, and nobody hears that answer. */
let takeDown: (() => void) | undefined

function presentNext(): void {
  takeDown = queue[0] && presentAlert(queue[0])
}

/** Gives the way to withdraw it unanswered, once there is nothing left to say or to ask. */
export function showAlert(alert: Alert): () => void {
  const open: OpenAlert = {
    ...alert,
    buttons: alert.buttons?.length ? alert.buttons : [CLOSE],
    answer(button) {
      if (queue[0] !== open) return
      queue = queue.slice(1)
      presentNext()
      if (button) button.onPress?.()
      else alert.onDismiss?.()
    },
  }
  queue = [...queue, open]
  if (queue.length === 1) presentNext()

  return () => {
    const isOnScreen = queue[0] === open
    if (isOnScreen) takeDown?.()
    queue = queue.filter((each) => each !== open)
    if (isOnScreen) presentNext()
  }
}

/** The alert on screen, followed by those that wait their turn. */
export function openAlerts(): readonly OpenAlert[] {
  return queue
}
