/*
 * Shows a dashed button that turns into a form for an invite code, and then into a card that
 * confirms the new team. Redeeming the code also switches the app to that business, before the
 * confirmation is shown.
 */
import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import { ROLE_LABEL } from '@/core/team/membership'
import { INVITE_CODE_LENGTH, normaliseCode } from '@/features/account/join/inviteCode'
import { chooseShop } from '@/store/session/switching'
import { inviteError, type RedeemedInvite, redeemInvite } from '@/store/webService/invites'
import { Button } from '@/ui/controls/Button'
import { Input } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useSubmit } from '@/ui/forms/useSubmit'
import { IconTile } from '@/ui/icons/IconTile'
import { DoneCard } from '@/ui/notices/DoneCard'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { font, radius } from '@/ui/theme/tokens'

const TITLE = 'انضم إلى نشاط'

/** Joining another business by its code, for somebody who is inside the app already. */
export function JoinCard({ isOwnShop }: { isOwnShop: boolean }) {
  // This flag mounts and unmounts the form. Cancelling or finishing therefore drops the typed
  // code, the error and the joined invite, and the next opening starts empty.
  const [isOpen, setOpen] = useState(false)
  if (isOpen) return <JoinShop onDone={() => setOpen(false)} />
  return <JoinFace isOwnShop={isOwnShop} onPress={() => setOpen(true)} />
}

/**
 * isOwnShop changes only the wording: an owner is also told that his own business stays as it is.
 */
function JoinFace({ isOwnShop, onPress }: { isOwnShop: boolean; onPress: () => void }) {
  const { c } = useTheme()
  return (
    <Pressable
      role="button"
      onPress={onPress}
      style={({ pressed }) => [
        styles.face,
        { borderColor: c.rule },
        pressed && { backgroundColor: c.paperAlt },
      ]}
    >
      <IconTile name="user-plus-rounded" />
      <View style={styles.grows}>
        <Text bold>{TITLE}</Text>
        <Muted size={12}>
          {isOwnShop ? 'بدعوة من صاحب نشاط آخر، ونشاطك يبقى كما هو' : 'بدعوة من صاحب النشاط'}
        </Muted>
      </View>
    </Pressable>
  )
}

function JoinShop({ onDone }: { onDone: () => void }) {
  const [typed, setTyped] = useState('')
  // Holds the redeemed invite. Once it is set, the confirmation replaces the form.
  const [joined, setJoined] = useState<RedeemedInvite>()
  const { isBusy, error, submit } = useSubmit((failure) => inviteError(failure, 'تعذّر استخدام هذا الرمز.'))
  const code = normaliseCode(typed)
  // The length is measured on the normalised code, not on the typed text. The placeholder has nine
  // characters with its hyphen, while the form asks for eight, so the raw length would be the
  // wrong test. The button and the keyboard's submit key both depend on this.
  const isComplete = code.length === INVITE_CODE_LENGTH

  // Called by the button and by the keyboard. The button is disabled for an incomplete code, but
  // the keyboard is not, so the field repeats the check before it calls.
  const join = () =>
    submit(async () => {
      // Redeeming comes first because the switch needs the uid and name it returns. If it throws,
      // nothing is switched, and the form stays with its text and the error.
      const invite = await redeemInvite(code)
      chooseShop(invite.shopUid, invite.shopName)
      setJoined(invite)
    })

  if (joined) {
    // The name may be missing or only spaces. Both end as a falsy value after the trim, and the
    // title then speaks of the team without a name. The role is optional too, and without it there
    // is no subtitle.
    const name = joined.shopName?.trim()
    return (
      <DoneCard
        title={name ? `أنت الآن في «${name}»` : 'انضممت إلى الفريق'}
        subtitle={joined.role && `دورك: ${ROLE_LABEL[joined.role]}`}
      >
        <Button onPress={onDone}>تم</Button>
      </DoneCard>
    )
  }

  return (
    <Card style={styles.form}>
      <Text role="heading" aria-level={2} bold size={16}>
        {TITLE}
      </Text>
      <Muted>أدخل رمز الدعوة الذي أعطاك إياه صاحب النشاط، ثماني خانات.</Muted>
      <Input
        autoFocus
        aria-label="رمز الدعوة"
        placeholder="K7P4-M2XY"
        autoCapitalize="characters"
        autoComplete="off"
        autoCorrect={false}
        value={typed}
        onChangeText={(text) => setTyped(text.toUpperCase())}
        onSubmitEditing={() => isComplete && join()}
        style={styles.code}
      />
      <RefusalNote text={error} />
      <View style={styles.buttons}>
        <Button busy={isBusy} disabled={!isComplete} onPress={join} style={styles.grows}>
          انضم
        </Button>
        <Button variant="secondary" disabled={isBusy} onPress={onDone} style={styles.grows}>
          إلغاء
        </Button>
      </View>
    </Card>
  )
}

/**
 * The code is written left to right even though the interface is Arabic, so its characters keep
 * the order in which they are read out.
 */
const styles = StyleSheet.create({
  face: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    padding: 14,
    borderWidth: 1.5,
    borderStyle: 'dashed',
    borderRadius: radius,
  },
  grows: { flex: 1 },
  form: { gap: 10 },
  code: {
    fontFamily: font.figureBold,
    fontSize: 20,
    letterSpacing: 3,
    textAlign: 'center',
    writingDirection: 'ltr',
  },
  buttons: { flexDirection: 'row', gap: 8 },
})
