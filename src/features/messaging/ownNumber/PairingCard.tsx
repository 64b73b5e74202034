/** What somebody needs to link his WhatsApp, for as long as it is valid, and how to go about it. */
import { StyleSheet, View } from 'react-native'

import { PAIRING_LIFE_MS, type WaOwnPairing } from '@/core/messaging/ownNumber/ownNumber'
import {
  type PairingLife,
  pairingLife,
  WA_OWN_CODE_FOR,
  WA_OWN_CODE_STEPS,
  WA_OWN_DEVICE_NAME,
  WA_OWN_QR_STEPS,
  WA_OWN_RENEWED,
} from '@/core/messaging/ownNumber/words'
import { showAlert } from '@/platform/device/alerts'
import { linkWaOwn, switchWaOwnMethod, unlinkWaOwn } from '@/store/webService/ownNumber'
import { usePairingLeft } from '@/store/webService/useWaOwn'
import { ShareBar } from '@/ui/charts/ShareBar'
import { Button } from '@/ui/controls/Button'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { TextLink } from '@/ui/forms/TextLink'
import { useOneAtATime } from '@/ui/forms/useOneAtATime'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { PairingCode } from './PairingCode'
import { PairingPicture } from './PairingPicture'
import { StateDot } from './StateDot'
import { type TakeAnswer, usePairingRequest } from './usePairingRequest'

type PairingCardProps = {
  pairing: WaOwnPairing
  /** When it was told. */
  at: number
  /** The business had a number before. */
  relink: boolean
  /**
   * Takes the answers both to a new code and to a change of method.
   */
  onAnswer: TakeAnswer
  /** A code is for one phone number, and none is known yet. */
  onNeedsPhone: () => void
  /** The link was given up. Absent where that is not offered. */
  onCancelled: (() => void) | undefined
}

/**
 * Everything on the card follows from the time left: `life` tells whether the code has ended, and
 * that selects the picture or code shown, the waiting note and the buttons. The card stores no
 * answer itself, but passes it to `onAnswer` and is rendered again with the new pairing.
 */
export function PairingCard({ pairing, at, relink, onAnswer, onNeedsPhone, onCancelled }: PairingCardProps) {
  const left = usePairingLeft(pairing, at)
  const life = pairingLife(pairing, left)
  // True for an ended code that nothing will replace. With `renews` true and `expired` false the
  // next one comes by itself, so this is false. With `renews` false, or `expired` true, the user
  // has to ask.
  const needsNewCode = life.ended && !(pairing.renews && !pairing.expired)
  const request = usePairingRequest(onAnswer)
  const cancelling = useOneAtATime()
  // Requests and cancelling have a guard each, so the controls look at both. Otherwise a link
  // could be cancelled while a new code for it is being asked for.
  const isBusy = request.isBusy || cancelling.isBusy
  const { method, phone } = pairing
  const isCode = method === 'code'

  // Keeps the method and the phone of the present pairing, so no sheet is needed.
  const askForNewCode = () => request.ask(() => linkWaOwn({ phone, method, relink }))

  const switchMethod = () => {
    // Only the way from QR to code can lack a phone, and an empty one counts as lacking. The owner
    // then opens the sheet, which makes the switch itself. Going to QR is asked for at once.
    if (!isCode && !phone) onNeedsPhone()
    else void request.ask(() => switchWaOwnMethod({ method: isCode ? 'qr' : 'code' }))
  }

  // Giving up a pairing is the same call to the service as unlinking a number. The card stays
  // until the service agrees, and a refusal is told in an alert.
  const cancel = () =>
    cancelling.run(async () => {
      const result = await unlinkWaOwn()
      if (result.ok) onCancelled?.()
      else showAlert({ title: 'تعذّر الإلغاء', message: result.message })
    })

  // Asking for a new code has two forms that never show together: a main button once the code has
  // ended for good, and a small link while it still runs. Between an ended code and its automatic
  // successor neither is there. The share is the time left over the whole life: 30,000 ms of a
  // `lifeMs` of 120,000 gives 0.25.
  return (
    <Card style={styles.card}>
      {isCode ? (
        <PairingCode pairing={pairing} ended={life.ended} />
      ) : (
        <PairingPicture qr={pairing.qr} ended={life.ended} />
      )}
      <Life life={life} share={left / (pairing.lifeMs ?? PAIRING_LIFE_MS)} isRenewed={pairing.round > 0} />
      <RefusalNote text={request.error} />
      {needsNewCode && (
        <Button busy={request.isBusy} disabled={isBusy} onPress={askForNewCode}>
          رمز جديد
        </Button>
      )}
      <Steps steps={isCode ? WA_OWN_CODE_STEPS : WA_OWN_QR_STEPS} />
      {isCode && <Muted size={12}>{WA_OWN_CODE_FOR}</Muted>}
      {!life.ended && <Waiting isCode={isCode} />}
      <Muted size={12}>{`بعد الربط يظهر الجهاز في واتساب باسم «${WA_OWN_DEVICE_NAME}».`}</Muted>
      <View style={styles.links}>
        <TextLink
          label={isCode ? 'اعرض رمز QR لمسحه من هاتف آخر' : 'استخدم رمز الربط بدلًا من ذلك'}
          disabled={isBusy}
          onPress={switchMethod}
        />
        {!life.ended && <TextLink label="رمز جديد" disabled={isBusy} onPress={askForNewCode} />}
        {onCancelled && <TextLink label="إلغاء الربط" tone="debt" disabled={isBusy} onPress={cancel} />}
      </View>
    </Card>
  )
}

/**
 * `share` is a fraction of the life and may come in above 1, for instance when more time is left
 * than the assumed life. The bar is capped at full.
 */
type LifeProps = { life: PairingLife; share: number; isRenewed: boolean }

/**
 * The outer region is polite and the clock inside it is off, so a screen reader stays quiet
 * through the countdown and can announce the text that replaces it at the end. The bar is hidden
 * from it because it only repeats the clock.
 */
function Life({ life, share, isRenewed }: LifeProps) {
  const { c } = useTheme()
  return (
    <View style={styles.life}>
      <View aria-live="polite">
        {life.ended ? (
          <Text bold size={13} tone={c.debt}>
            {life.text}
          </Text>
        ) : (
          // Read out at every second, the clock would drown all else.
          <View aria-live="off">
            <Text size={13} tone={c.inkSoft}>
              {`${life.lead} `}
              <Num bold size={13}>
                {life.clock}
              </Num>
            </Text>
          </View>
        )}
      </View>
      <View aria-hidden style={styles.bar}>
        <ShareBar share={Math.min(1, share)} colour={c.accent} />
      </View>
      {isRenewed && !life.ended && <Muted size={12}>{WA_OWN_RENEWED}</Muted>}
    </View>
  )
}

/**
 * Each step's text is its key, so the steps in a list must differ from one another. The index
 * starts at 0, hence the 1 added for the number on show.
 */
function Steps({ steps }: { steps: readonly string[] }) {
  const { c } = useTheme()
  return (
    <View role="list" style={styles.steps}>
      {steps.map((step, index) => (
        <View key={step} role="listitem" style={styles.step}>
          <View style={[styles.count, { backgroundColor: c.accentSoft }]}>
            <Num bold size={12} tone={c.accentFg}>
              {index + 1}
            </Num>
          </View>
          <Text grow size={13.5}>
            {step}
          </Text>
        </View>
      ))}
    </View>
  )
}

/**
 * Rendered only while the code is valid. The wording differs because a code has the user leave
 * this page to type it and come back, while a QR is scanned off this screen.
 */
function Waiting({ isCode }: { isCode: boolean }) {
  const { c } = useTheme()
  return (
    <View style={[styles.waiting, { backgroundColor: c.paperAlt }]}>
      <StateDot colour={c.accent} />
      <Text grow size={12.5} tone={c.inkSoft}>
        {isCode
          ? 'بانتظار الربط. عُد إلى هنا بعد إدخال الرمز، وتتحدث الصفحة وحدها.'
          : 'بانتظار الربط. تتحدث الصفحة وحدها بعد المسح.'}
      </Text>
    </View>
  )
}

/**
 * The step's number sits in a circle: the radius of 11 is half of the 22 in width and height, so
 * they change together.
 */
const styles = StyleSheet.create({
  card: { gap: 14 },
  life: { gap: 6 },
  bar: { flexDirection: 'row' },
  steps: { gap: 8 },
  step: { flexDirection: 'row', gap: 10 },
  count: { width: 22, height: 22, alignItems: 'center', justifyContent: 'center', borderRadius: 11 },
  waiting: { flexDirection: 'row', alignItems: 'center', gap: 10, padding: 12, borderRadius: 10 },
  links: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 18 },
})
