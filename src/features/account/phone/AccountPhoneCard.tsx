/*
 * Shows the account's number at rest and puts the verification form in its place while it is being
 * changed. Card and form read the same shared phone state, so a number confirmed in the form is
 * the one shown once the card is at rest again.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { localMobile } from '@/core/values/localPhone'
import { Button } from '@/ui/controls/Button'
import { Chip } from '@/ui/controls/Chip'
import { Hint } from '@/ui/forms/Hint'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { useAccountPhone } from './accountPhone'
import { PhoneVerifyForm } from './PhoneVerifyForm'

/** The account's phone on the profile, where it is confirmed or changed. */
export function AccountPhoneCard() {
  const { loaded } = useAccountPhone()
  // Closing the form unmounts it, so a half-typed number or code is dropped and the next opening
  // starts at the number step.
  const [isEditing, setEditing] = useState(false)
  // Without this, a phone not yet read would look the same as an account that has none.
  if (!loaded) return null

  const rest = () => setEditing(false)
  return (
    <Card style={styles.card}>
      <Text role="heading" aria-level={2} bold>
        رقم هاتف الحساب
      </Text>
      {isEditing ? (
        <>
          <PhoneVerifyForm onDone={rest} />
          <Button variant="ghost" onPress={rest}>
            إلغاء
          </Button>
        </>
      ) : (
        <KnownPhone onEdit={() => setEditing(true)} />
      )}
    </Card>
  )
}

function KnownPhone({ onEdit }: { onEdit: () => void }) {
  // The chip follows `verified` and not the mere presence of a number. When `via` is `staff` the
  // number was set by the owner, so no button is offered; an absent `via` still gets one.
  const { phone, verified, via } = useAccountPhone()
  return (
    <>
      <View style={styles.line}>
        {phone ? (
          <Num bold size={17}>
            {localMobile(phone)}
          </Num>
        ) : (
          <Muted size={14}>لم يُؤكَّد بعد</Muted>
        )}
        {verified && <Chip tone="paid">موثّق</Chip>}
      </View>
      <Hint>عليه تصلك تذكيرات حسابك وردود الدعم على واتساب. وهو غير رقم الهاتف المطبوع على فواتيرك.</Hint>
      {via !== 'staff' && (
        <Button variant="secondary" onPress={onEdit}>
          {phone ? 'تغيير الرقم' : 'تأكيد الرقم'}
        </Button>
      )}
    </>
  )
}

const styles = StyleSheet.create({
  card: { gap: 10 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 10 },
})
