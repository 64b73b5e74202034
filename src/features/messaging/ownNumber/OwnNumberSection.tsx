/** Where the business links its own WhatsApp number, and looks after it. */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import type { WaOwnNumber } from '@/core/messaging/ownNumber/ownNumber'
import { WA_OWN_EXPLAIN } from '@/core/messaging/ownNumber/words'
import type { WaOwn } from '@/store/webService/useWaOwn'
import { Button } from '@/ui/controls/Button'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Card } from '@/ui/page/Card'
import { Section } from '@/ui/settings/Group'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { LinkedRows } from './LinkedRows'
import { LinkSheet, type LinkSheetRequest } from './LinkSheet'
import { PairingCard } from './PairingCard'
import { StatusCard } from './StatusCard'
import type { TakeAnswer } from './usePairingRequest'

/**
 * Decides from `own.state` which cards to show, and keeps only the sheet's request for itself. The
 * sheet and the pairing card both report through `take`, which either stores the answer with
 * `own.set` or refreshes, and the new state then selects the cards anew.
 */
export function OwnNumberSection({ own }: { own: WaOwn }) {
  const { state } = own
  const [request, setRequest] = useState<LinkSheetRequest>()
  // Covers a state that is not there yet as well as a feature that is not available. The hooks
  // stand above it because they must run on every render.
  if (!state?.available) return null

  const { number, caps } = state
  const isPending = number?.status === 'pending'
  // A pairing still lying in the state is ignored once the number is no longer pending.
  const pairing = isPending ? state.pairing : undefined
  // Rests on `linkedAt`, not on the status, so a number that is pending for a second time still
  // counts as a relink. It then gets no explanation and no way to cancel.
  const relink = Boolean(number?.linkedAt)
  const action = actionFor(number, Boolean(pairing))

  const take: TakeAnswer = (answer) => {
    setRequest(undefined)
    if (answer.linked) return void own.refresh()
    // The defaults apply to undefined only: an answer that leaves out the pairing or the picture
    // keeps the present one. This `pairing` falls back to the state's own, not to the filtered one
    // above.
    const { pairing = state.pairing, qr = state.qr } = answer
    own.set({ ...state, number: answer.number ?? number, pairing, qr })
  }
  // Leaves out the pairing and the picture along with the number, so the section is back at its
  // explanation without waiting for a fetch.
  const forget = () => own.set({ available: true, number: null, caps })

  // A pairing takes the place of the status card, and the settings rows wait until the number is
  // no longer pending. The key on the pairing card remounts it when the method changes, so an
  // error from the old method does not linger. For the sheet, `||` lets an empty phone in the
  // pairing give way to the number's.
  return (
    <View>
      <Section>رقمك على واتساب</Section>
      <View style={styles.parts}>
        {(!number || (isPending && !pairing && !relink)) && <Explanation />}
        {number && !pairing && <StatusCard number={number} />}
        {pairing && (
          <PairingCard
            key={pairing.method}
            pairing={pairing}
            at={own.at}
            relink={relink}
            onAnswer={take}
            onNeedsPhone={() => setRequest({ relink, switching: true })}
            onCancelled={relink ? undefined : forget}
          />
        )}
        {action && <Button onPress={() => setRequest({ relink, switching: false })}>{action}</Button>}
        {number && !isPending && (
          <LinkedRows
            number={number}
            warmUpCap={caps.warmingUp && number.status === 'connected' ? caps.day : undefined}
            onRelink={() => setRequest({ relink: true, switching: false })}
            onSaved={(after) => own.set({ ...state, number: after })}
            onUnlinked={forget}
            refresh={own.refresh}
          />
        )}
      </View>
      <LinkSheet
        request={request}
        phone={pairing?.phone || number?.phone}
        onAnswer={take}
        onClose={() => setRequest(undefined)}
      />
    </View>
  )
}

/**
 * A connected number gets no button here because `LinkedRows` has a row for linking again. That
 * row is hidden for a disconnected number, which gets this button instead, so the offer appears
 * once in either case.
 */
function actionFor(number: WaOwnNumber | null, isPairing: boolean): string | undefined {
  if (!number) return 'اربط رقمك'
  if (number.status === 'disconnected') return 'أعد الربط'
  return number.status === 'pending' && !isPairing ? 'اطلب رمزًا جديدًا' : undefined
}

function Explanation() {
  const { c } = useTheme()
  return (
    <Card style={styles.card}>
      {WA_OWN_EXPLAIN.map((line) => (
        <View key={line} style={styles.line}>
          <View style={styles.mark}>
            <LineIcon name="check" size={16} stroke={2.6} color={c.paid} />
          </View>
          <Text grow size={13.5}>
            {line}
          </Text>
        </View>
      ))}
    </Card>
  )
}

const styles = StyleSheet.create({
  parts: { gap: 12 },
  card: { gap: 8 },
  line: { flexDirection: 'row', gap: 8 },
  mark: { paddingTop: 4 },
})
