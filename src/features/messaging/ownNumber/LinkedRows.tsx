/*
 * Shows the settings of a linked number: a daily cap, a way to link again, and a way to unlink
 * after a confirmation. It holds no state of its own. The cap on show comes from `number`, and
 * each outcome goes to the owner through `onSaved`, `onUnlinked` or `refresh`, which then passes
 * new props down.
 */
import type { WaOwnNumber } from '@/core/messaging/ownNumber/ownNumber'
import { WA_OWN_DAILY_CHOICES, WA_OWN_DEVICE_NAME, waOwnDailyLabel } from '@/core/messaging/ownNumber/words'
import { showAlert } from '@/platform/device/alerts'
import { saveWaOwnSettings, unlinkWaOwn } from '@/store/webService/ownNumber'
import { Picker } from '@/ui/pickers/Picker'
import { Group } from '@/ui/settings/Group'
import { Row, Stacked } from '@/ui/settings/rows'
import { Muted } from '@/ui/text/Muted'

type LinkedRowsProps = {
  number: WaOwnNumber
  /** The messages a day that a new number sends at first; absent once that is over. */
  warmUpCap: number | undefined
  onRelink: () => void
  onSaved: (number: WaOwnNumber) => void
  onUnlinked: () => void
  refresh: () => Promise<void>
}

/** The picker tells its choices by text; leaving it to the service is the empty one. */
const keyOf = (cap: number | null) => (cap === null ? '' : String(cap))

const CAP = 'أقصى عدد في اليوم'

/**
 * Keys are made by `keyOf`, as is the picker's current value, so the two match. A cap that is not
 * among the choices still shows, by way of the placeholder.
 */
const OPTIONS = WA_OWN_DAILY_CHOICES.map((cap) => ({ value: keyOf(cap), label: waOwnDailyLabel(cap) }))

/** The settings of a number that has been linked. */
export function LinkedRows(props: LinkedRowsProps) {
  const { number, warmUpCap, onRelink, onSaved, onUnlinked, refresh } = props
  const { dailyCap } = number.settings

  // Turns the key back into a cap: '60' becomes 60 and '' becomes null. The empty key has to be
  // tested first, because `Number('')` is 0, which would be sent as a cap of zero.
  const saveCap = async (key: string) => {
    const result = await saveWaOwnSettings({ dailyCap: key === '' ? null : Number(key) })
    if (!result.ok) showAlert({ title: 'تعذّر الحفظ', message: result.message })
    else if (result.number) onSaved(result.number)
    // Runs after a refusal as well as after a success, including a success that brought no number
    // back.
    await refresh()
  }

  // The owner hears of it only once the service has agreed. After a refusal the rows stay as they
  // are and an alert gives the reason.
  const unlink = async () => {
    const result = await unlinkWaOwn()
    if (result.ok) onUnlinked()
    else showAlert({ title: 'تعذّر الفصل', message: result.message })
  }

  // Nothing is unlinked by the row itself: `unlink` runs only from the destructive button of this
  // alert.
  const askToUnlink = () =>
    showAlert({
      title: 'فصل رقمك عن سابرل؟',
      message: `يُلغى ربط «${WA_OWN_DEVICE_NAME}» من واتساب على هاتفك، وتتوقف رسائل واتساب إلى زبائنك حتى تربط رقمًا. ما ينتظر الإرسال من رقمك لن يُرسل.`,
      buttons: [
        { text: 'إلغاء', style: 'cancel' },
        { text: 'افصل الرقم', style: 'destructive', onPress: unlink },
      ],
    })

  return (
    <>
      {warmUpCap !== undefined && (
        <Muted size={12}>
          {`رقم مربوط حديثًا: نرسل منه ببطء في أيامه الأولى، حتى ${warmUpCap} رسالة في اليوم، ثم يزيد الحد وحده.`}
        </Muted>
      )}
      <Group>
        <Stacked label={CAP} hint="نرسل على مهل، برسالة كل بضع ثوانٍ، ليبقى رقمك بعيدًا عن الحظر.">
          <Picker
            title={CAP}
            value={keyOf(dailyCap)}
            options={OPTIONS}
            placeholder={waOwnDailyLabel(dailyCap)}
            onChange={saveCap}
          />
        </Stacked>
        {number.status !== 'disconnected' && (
          <Row label="أعد الربط" hint="لرقم آخر، أو إن فصلته من واتساب" divided onPress={onRelink} />
        )}
        <Row label="افصل الرقم" tone="danger" divided onPress={askToUnlink} />
      </Group>
    </>
  )
}
