/** The PINs with which managers approve: one's own, and for whoever heads the business everybody's. */
import { useState } from 'react'
import { StyleSheet } from 'react-native'

import { isApprover, roleLabelOf } from '@/core/team/membership'
import { pinClearError } from '@/features/till/approval/approvalErrors'
import { PinSetSheet } from '@/features/till/approval/PinSetSheet'
import { showAlert } from '@/platform/device/alerts'
import { useSession } from '@/store/session/session'
import { type Approver, useApprovers } from '@/store/team/approvers'
import { useActingRole } from '@/store/team/capabilities'
import { clearPin } from '@/store/webService/approvals'
import { Group, Section } from '@/ui/settings/Group'
import { Row } from '@/ui/settings/rows'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { radius } from '@/ui/theme/tokens'

/**
 * Shown before one's own PIN is removed; for somebody else's, `askToRemove` has its own wording.
 */
const UNTIL_HE_SETS_ONE = 'لن تستطيع الموافقة على شاشة البائع حتى تضع رمزًا جديدًا.'

/**
 * Nothing here edits the list of approvers. Setting and removing go through `PinSetSheet` and
 * `clearPin`, and the rows follow whatever `useApprovers` then returns. What this component keeps
 * itself is whether the sheet is open and the one note at the foot, which serves successes and
 * failures alike.
 */
export function ApprovalCodes() {
  const { c } = useTheme()
  const { user } = useSession()
  const { role } = useActingRole()
  const approvers = useApprovers()
  const [isSetting, setSetting] = useState(false)
  const [note, setNote] = useState<string>()
  // Decides between setting and changing, and whether the row for removing one's own PIN appears
  // at all.
  const hasPin = approvers.some(({ uid }) => uid === user?.uid)
  // Heads also get the list of everybody who has a PIN, their own included, so they can reach
  // their own removal from two rows. Both lead through `askToRemove`.
  const isHead = role === 'owner' || role === 'partner'

  // Runs only from the confirming button in `askToRemove`. It catches its own errors, which is why
  // the caller can drop the promise with `void`.
  async function remove({ uid, name }: Pick<Approver, 'uid' | 'name'>) {
    // Takes away the result of an earlier action, which would otherwise stand there as if it
    // belonged to this one until the call ends.
    setNote(undefined)
    try {
      await clearPin(uid)
      // Own or not is judged by uid, so the wording is right from either row. `||` rather than
      // `??` lets an empty name fall back to the general words too.
      setNote(uid === user?.uid ? 'أُزيل رمز موافقتك.' : `أُزيل رمز ${name || 'هذا الشخص'}.`)
    } catch (error) {
      // The failure takes the place of the success text, and the rows stay as they are.
      setNote(pinClearError(error))
    }
  }

  // Takes just uid and name, so the row for one's own PIN can pass an empty name: with the user's
  // own uid the name is never shown.
  function askToRemove(approver: Pick<Approver, 'uid' | 'name'>) {
    const isOwn = approver.uid === user?.uid
    showAlert({
      title: isOwn ? 'إزالة رمز موافقتك؟' : `إزالة رمز ${approver.name || 'هذا الشخص'}؟`,
      message: isOwn ? UNTIL_HE_SETS_ONE : 'لن يستطيع الموافقة على شاشة البائع حتى يضع رمزًا جديدًا بنفسه.',
      buttons: [
        { text: 'تراجع', style: 'cancel' },
        { text: 'أزِل الرمز', style: 'destructive', onPress: () => void remove(approver) },
      ],
    })
  }

  // Stands after all the hooks, because React needs them called in the same order on every render.
  // Below it `user` is known to exist, which the rows rely on for `user.uid`.
  if (!user || !isApprover(role)) return null
  return (
    <>
      <Section>رمز موافقتي</Section>
      <Group>
        <Row
          label={hasPin ? 'غيّر رمز موافقتي' : 'ضع رمز موافقتي'}
          hint="من 4 إلى 6 أرقام، تكتبه على شاشة البائع لتوافق على ما فوق الحدود."
          value={hasPin ? 'مضبوط' : 'غير مضبوط'}
          onPress={() => {
            // Clears the last result before the sheet opens. Closing the sheet without saving then
            // leaves no note behind.
            setNote(undefined)
            setSetting(true)
          }}
        />
        {hasPin && (
          <Row
            divided
            tone="danger"
            label="إزالة رمزي"
            onPress={() => askToRemove({ uid: user.uid, name: '' })}
          />
        )}
      </Group>
      {isHead && approvers.length > 0 && (
        <>
          <Section>من له رمز موافقة</Section>
          <Group>
            {approvers.map((approver, at) => (
              <Row
                key={approver.uid}
                divided={at > 0}
                label={
                  approver.uid === user.uid ? `${approver.name || 'أنت'} (أنت)` : approver.name || 'بدون اسم'
                }
                hint={roleLabelOf(approver.role)}
                onPress={() => askToRemove(approver)}
              >
                <Text size={14} tone={c.debt}>
                  إزالة الرمز
                </Text>
              </Row>
            ))}
          </Group>
        </>
      )}
      {note && (
        <Text role="status" size={14} style={[styles.note, { backgroundColor: c.paperAlt }]}>
          {note}
        </Text>
      )}
      <PinSetSheet
        visible={isSetting}
        replacing={hasPin}
        name={user.displayName ?? undefined}
        onClose={() => setSetting(false)}
        onDone={() => {
          // Only a finished change closes the sheet and leaves a note as well; `onClose` merely
          // closes it.
          setSetting(false)
          setNote('حُفظ رمز موافقتك. لا تعطه لأحد.')
        }}
      />
    </>
  )
}

const styles = StyleSheet.create({ note: { marginTop: 14, padding: 14, borderRadius: radius } })
