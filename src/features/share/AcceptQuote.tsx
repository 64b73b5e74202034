/*
 * Lets the reader of a public document accept the offer it holds, and shows that it was accepted
 * from then on. What is drawn follows from two facts: an acceptance, read from the document at
 * first and set again by a successful send, and whether the document is an offer at all. The token
 * of the link, not the document, is what goes to the service.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { PublicDocument } from '@/core/messaging/publicDocument'
import { acceptPublicQuote } from '@/store/webService/links'
import { Button } from '@/ui/controls/Button'
import { Chip } from '@/ui/controls/Chip'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'

const REFUSED = 'لم يعد هذا العرض متاحًا. اسأل من أرسله إليك عن عرض جديد.'
const FAILED = 'تعذّر إرسال موافقتك. تأكد من الاتصال وحاول مجددًا.'

/** The customer's yes to an offer, which the business sees on its own page of the quote. */
export function AcceptQuote({ document, token }: { document: PublicDocument; token: string }) {
  const { doc, isOffer } = document
  // Only the starting value comes from the document. After a yes this state holds it, as the
  // document in hand is not fetched again.
  const [isAccepted, setAccepted] = useState(doc.kind === 'invoice' && Boolean(doc.invoice.acceptedAt))
  const [error, setError] = useState('')
  const { isBusy, run } = useOneAtATime()

  const accept = () =>
    run(async () => {
      setError('')
      // A call that throws becomes undefined here, so a lost connection ends in FAILED and a
      // retry, while 'closed' and 'not_found' end in REFUSED.
      const answer = await acceptPublicQuote(token).catch(() => undefined)
      if (answer?.ok) setAccepted(true)
      else setError(answer?.error === 'closed' || answer?.error === 'not_found' ? REFUSED : FAILED)
    })

  // Comes before the test of isOffer, so a quote with an acceptance keeps its chip even where it
  // no longer counts as an offer.
  if (isAccepted) {
    return (
      <View style={styles.start}>
        <Chip tone="paid">وافقت على هذا العرض</Chip>
      </View>
    )
  }
  if (!isOffer) return null
  return (
    <>
      <RefusalNote text={error} />
      <Button busy={isBusy} onPress={accept}>
        أوافق على هذا العرض
      </Button>
    </>
  )
}

const styles = StyleSheet.create({ start: { alignItems: 'flex-start' } })
