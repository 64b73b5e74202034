/*
 * Lets a component send a stored document over WhatsApp and show the outcome. `send` goes through
 * `run`, clears the earlier notice, awaits the result, then sets a notice in tone `paid` or
 * `debt`, which stays until `clear` or the next send.
 */
import { useState } from 'react'

import { type WaSendKind, waRecipient } from '@/core/messaging/sending'
import type { RecordId } from '@/core/records/record'
import { useRecord } from '@/store/state/snapshot'
import { sendViaWhatsApp, useWhatsAppAuto } from '@/store/webService/whatsapp'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import type { Notice } from '@/ui/notices/NoticeRow'

/** Sends one stored document to its customer, and says what came of it: `sent`, or why it failed. */
export function useWaSend(
  kind?: WaSendKind,
  id?: RecordId,
  customerId?: RecordId,
  sent = 'تُرسل الآن إلى الزبون على واتساب',
) {
  const { canSend } = useWhatsAppAuto()
  const customer = useRecord('customers', customerId)
  const { isBusy, run } = useOneAtATime()
  const [notice, setNotice] = useState<Notice>()

  const send = () =>
    run(async () => {
      // `send` doesn't look at `available`. Without a kind or an id it ends here and leaves the
      // notice as it was.
      if (!kind || !id) return
      setNotice(undefined)
      const result = await sendViaWhatsApp(kind, id)
      setNotice(result.ok ? { tone: 'paid', lines: [sent] } : { tone: 'debt', lines: [result.message] })
    })

  return {
    available: Boolean(canSend && kind && id && waRecipient(customer)),
    busy: isBusy,
    send,
    notice,
    clear: () => setNotice(undefined),
  }
}
