import { useEffect, useRef, useState } from 'react'

import type { LinkKind } from '@/core/messaging/publicDocument'
import type { RecordId } from '@/core/records/record'
import { wantsLink } from '@/features/share/wantsLink'
import { showAlert } from '@/platform/device/alerts'
import { shareText } from '@/platform/device/share'
import {
  fetchPublicLink,
  knownPublicLink,
  type PublicLink,
  publicLinkFor,
  publicLinkMessage,
  revokePublicLink,
} from '@/store/webService/links'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { refusalText } from '@/ui/notices/refusals'

export type LinkedDocument = {
  readonly kind: LinkKind
  /** Without one there is nothing to link to. */
  readonly docId: RecordId | undefined
  /** Must succeed before a link is sent: a receipt gets its number first. */
  readonly beforeShare?: () => Promise<unknown>
}

/** What is sent says first who sends it. */
export function captionOf(business: string, title: string): string {
  return business ? `${business}: ${title}` : title
}

const TRY_AGAIN = 'تأكد من الاتصال وحاول مجددًا.'

/** The public link of one document: known, shared and revoked. */
export function usePublicLink({ kind, docId, beforeShare }: LinkedDocument) {
  const { link, keep } = useKnownLink(kind, docId)
  const { isBusy, run } = useOneAtATime()

  async function send(caption: string) {
    if (!docId) return
    try {
      await beforeShare?.()
    } catch (error) {
      return showAlert({ title: 'تعذّر ترقيم الإيصال', message: refusalText(error, 'حاول مجددًا.') })
    }
    try {
      const shared = link ?? (await publicLinkFor(kind, docId))
      keep(shared)
      const outcome = await shareText(publicLinkMessage(caption, shared.url))
      if (outcome === 'failed') throw new Error('no share sheet')
      if (outcome === 'copied') showAlert({ title: 'نُسخ الرابط', message: 'الصقه في رسالة إلى من تريد.' })
    } catch (error) {
      console.warn('public link', error)
      showAlert({ title: 'تعذّر إنشاء الرابط', message: TRY_AGAIN })
    }
  }

  async function close(known: PublicLink) {
    try {
      await revokePublicLink(known)
      keep(undefined)
    } catch (error) {
      console.warn('public link', error)
      showAlert({ title: 'تعذّر إبطال الرابط', message: TRY_AGAIN })
    }
  }

  const share = (caption: string) =>
    void wantsLink().then(async (isWanted) => {
      if (isWanted) await run(() => send(caption))
    })

  const revoke = () => {
    if (!link) return
    showAlert({
      title: 'إبطال الرابط؟',
      message: 'من فتح الرابط قبل الآن لن يراه بعدها. يمكنك إنشاء رابط جديد في أي وقت.',
      buttons: [
        { text: 'إلغاء', style: 'cancel' },
        { text: 'إبطال الرابط', style: 'destructive', onPress: () => void run(() => close(link)) },
      ],
    })
  }

  return { link, isBusy, share, revoke }
}

/** What this device remembers, until the service has answered. */
function useKnownLink(kind: LinkKind, docId: RecordId | undefined) {
  const remembered = () => (docId ? knownPublicLink(kind, docId) : undefined)
  const [state, setState] = useState(() => ({ kind, docId, link: remembered() }))
  // The link of the document before must never be sent for this one.
  const isCurrent = state.kind === kind && state.docId === docId
  /** What the user did since a question was sent makes its answer an old one. */
  const acts = useRef(0)

  useEffect(() => {
    if (!docId) return
    let isWanted = true
    const asked = acts.current
    void fetchPublicLink(kind, docId).then(() => {
      // The device remembers what was answered. Without an answer, what it knew before still holds.
      const link = knownPublicLink(kind, docId)
      if (isWanted && acts.current === asked) setState({ kind, docId, link })
    })
    return () => {
      isWanted = false
    }
  }, [kind, docId])

  return {
    link: isCurrent ? state.link : remembered(),
    keep: (link: PublicLink | undefined) => {
      acts.current++
      setState({ kind, docId, link })
    },
  }
}
