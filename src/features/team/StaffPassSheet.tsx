/** What a member of staff signs in with. His password is on this card alone: it is not stored, sent or copied. */
import { StyleSheet, View } from 'react-native'

import { whatsappLink } from '@/core/messaging/whatsappLink'
import { localPhone } from '@/core/values/localPhone'
import { copyText } from '@/platform/device/clipboard'
import { openLink } from '@/platform/device/links'
import { shareText } from '@/platform/device/share'
import { publicOriginIfSet } from '@/store/service'
import { useSetting } from '@/store/views/settings'
import { staffMessage } from '@/store/webService/staffMessage'
import { Button } from '@/ui/controls/Button'
import { useBriefly } from '@/ui/controls/useBriefly'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { LineIcon } from '@/ui/icons/LineIcon'
import { TitledNote } from '@/ui/notices/TitledNote'
import { Card } from '@/ui/page/Card'
import { EditSheet } from '@/ui/sheets/EditSheet'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { useTheme } from '@/ui/theme/ThemeProvider'

/**
 * What the sheet needs to tell one person how to sign in. Whether there is a password decides
 * which of two cards PassBody shows; the two flags only change the wording.
 */
export type StaffPass = {
  readonly name: string
  /** As the service keeps it; empty for somebody who signs in with his e-mail. */
  readonly phone: string
  /**
   * Shown and sent when there is no phone number to sign in with.
   */
  readonly email?: string
  /** Absent when he had an account already, whose password stays. */
  readonly password?: string
  /**
   * He was in the team before this, so the text must not say that he has just been added.
   */
  readonly alreadyMember?: boolean
  /** It replaces the password that he had. */
  readonly reset?: boolean
}

/**
 * How long the copy button shows its tick, in milliseconds: two seconds.
 */
const COPIED_MS = 2_000

/**
 * The sheet around PassBody, which is exported by itself for use where a sheet is already open.
 */
export function StaffPassSheet({ pass, onClose }: { pass: StaffPass; onClose: () => void }) {
  return (
    <EditSheet title={pass.name} onClose={onClose}>
      <PassBody pass={pass} onDone={onClose} />
    </EditSheet>
  )
}

export function PassBody({ pass, onDone }: { pass: StaffPass; onDone: () => void }) {
  // Without a password there is nothing to hand over, so this ends in a short note and a button.
  // Everything below can rely on a password that is not empty.
  if (!pass.password) {
    const standing = pass.alreadyMember ? 'وهو في الفريق من قبل' : 'وأضيف إلى الفريق'
    return (
      <>
        <TitledNote tone="paid" title={`لديه حساب بكلمة سر، ${standing}.`}>
          يدخل برقم هاتفه وكلمة السر التي عنده.
        </TitledNote>
        <Button onPress={onDone}>تم</Button>
      </>
    )
  }

  // The local form is used for both the card and the message, so that the number he is sent is the
  // one read out to him.
  const phone = localPhone(pass.phone)
  return (
    <>
      <Muted>{introOf(pass)}</Muted>
      <Credentials phone={phone} email={pass.email} password={pass.password} />
      <TitledNote tone="debt" title="تظهر كلمة السر مرة واحدة">
        لا تُحفظ في التطبيق. أرسلها الآن، وإن ضاعت فأنشئ له كلمة سر جديدة من قائمة الفريق.
      </TitledNote>
      <Muted>رسالة الترحيب لا تحمل كلمة السر، فأعطها له أنت.</Muted>
      <WelcomeButtons name={pass.name} phone={phone} email={pass.email} />
      <Button variant="ghost" onPress={onDone}>
        تم
      </Button>
    </>
  )
}

/**
 * The order matters: somebody whose password was reset is usually a member too, and he must be
 * told first that the old one has stopped. So { reset: true, alreadyMember: true } gives the text
 * about the reset.
 */
function introOf({ reset, alreadyMember }: StaffPass): string {
  if (reset) return 'كلمة السر القديمة توقفت. أرسل له الجديدة ليدخل بها.'
  if (alreadyMember) return 'هو في الفريق من قبل. هذه كلمة سر ليدخل برقم هاتفه.'
  return 'أضيف إلى الفريق. أرسل له هذين ليدخل من «دخول الموظفين».'
}

/**
 * Each value sits in a group with its own label, so that a screen reader says what the number or
 * the password is.
 */
function Credentials({ phone, email, password }: Pick<StaffPass, 'phone' | 'email' | 'password'>) {
  const { c } = useTheme()
  // The same test as `phone || email` below, so label and value agree. An empty phone has to count
  // as none, which `??` would not do.
  const way = phone ? 'رقم الهاتف' : 'البريد'
  return (
    <Card>
      <View role="group" aria-label={way} style={styles.credential}>
        <Muted align="center">{way}</Muted>
        <Num bold size={22} align="center">
          {phone || email}
        </Num>
      </View>
      <View style={[styles.hairline, { backgroundColor: c.rule }]} />
      <View role="group" aria-label="كلمة السر" style={styles.credential}>
        <Muted align="center">كلمة السر</Muted>
        <Num bold size={30} align="center" tone={c.accentFg} style={styles.password}>
          {password}
        </Num>
      </View>
    </Card>
  )
}

/**
 * Sends or copies the welcome message. It is not given the password at all, so no button here can
 * pass it on by accident.
 */
function WelcomeButtons({ name, phone, email }: Pick<StaffPass, 'name' | 'phone' | 'email'>) {
  const { c } = useTheme()
  // Trimmed before the fallback, so that a name made of spaces also gives way to the general one.
  const shopName = useSetting('merchantName').trim() || 'فريق العمل'
  // Built once per render and used by both buttons, so the copied text and the sent text are the
  // same.
  const message = staffMessage({ name, shopName, phone, email, link: publicOriginIfSet() })
  const [isCopied, showCopied] = useBriefly(COPIED_MS)

  // Tries WhatsApp first. When the link does not open, the system's share sheet gets the same
  // message, so the press still leads somewhere.
  const send = async () => {
    if (!(await openLink(whatsappLink(message, phone)))) await shareText(message)
  }

  // The tick appears only once the copy has succeeded. A failed copy falls back to sharing and
  // leaves the button as it was.
  const copy = async () => {
    if (await copyText(message)) showCopied()
    else await shareText(message)
  }

  // Changes together with the button's words, since both follow isCopied, and both go back when
  // the time is up.
  const copyMark = isCopied ? (
    <LineIcon name="check" color={c.paid} />
  ) : (
    <FlatIcon name="copy" size={20} color={c.ink} />
  )
  return (
    <>
      <Button icon={<FlatIcon name="chat-round-line" size={20} color={c.accentInk} />} onPress={send}>
        أرسل عبر واتساب
      </Button>
      <Button variant="secondary" icon={copyMark} onPress={copy}>
        {isCopied ? 'نُسخت الرسالة' : 'انسخ'}
      </Button>
    </>
  )
}

const styles = StyleSheet.create({
  credential: { gap: 2 },
  hairline: { height: StyleSheet.hairlineWidth, marginVertical: 14 },
  password: { letterSpacing: 1.5 },
})
