/*
 * Shows a card in which a visitor types an e-mail address and a problem, and posts both with the
 * shop's name to the support service. The outer card holds only whether a message went out; the
 * form holds what is typed and reports success upwards, upon which it is replaced by the thanks. A
 * failed sending leaves the form in place with its text and a refusal under it.
 */
import { useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { supportNumber } from '@/core/messaging/supportContact'
import { messageOf } from '@/core/values/refusal'
import { useAppConfig } from '@/store/views/settings'
import { askService } from '@/store/webService/askService'
import { Button } from '@/ui/controls/Button'
import { Input } from '@/ui/forms/Input'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { useKeptTyping } from '@/ui/forms/useKeptForm'
import { useSubmit } from '@/ui/forms/useSubmit'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

type Sender = { shop: string; accountEmail: string }

/**
 * Compared with the trimmed text: four letters padded with blanks still leave the button disabled.
 */
const SHORTEST_MESSAGE = 5

const EMAIL = 'بريدك الإلكتروني'
const MESSAGE = 'اكتب المشكلة هنا'

/**
 * One refusal code has words of its own, since trying again at once would not help there; every
 * other failure gets the general sentence.
 */
function failureText(error: unknown): string {
  return messageOf(error) === 'rate_limited'
    ? 'أرسلت رسائل كثيرة. جرّب واتساب، أو انتظر قليلًا.'
    : 'تعذّر الإرسال. راسلنا على واتساب، فهو أسرع على أي حال.'
}

/** A message that support answers by e-mail. One for each visit. */
export function MessageCard(sender: Sender) {
  // The heading says "or" only where a support number is configured, because without one there is
  // no chat for the message to be an alternative to.
  const hasChat = supportNumber(useAppConfig()) !== undefined
  const [isSent, setSent] = useState(false)
  return (
    <Card style={styles.card}>
      <View>
        <Text role="heading" aria-level={2} bold size={16}>
          {hasChat ? 'أو اترك رسالة' : 'اترك رسالة'}
        </Text>
        <Muted>نرد على بريدك. اشرح المشكلة، وأي رقم مستند له علاقة.</Muted>
      </View>
      {isSent ? <Thanks /> : <MessageForm {...sender} onSent={() => setSent(true)} />}
    </Card>
  )
}

function MessageForm({ shop, accountEmail, onSent }: Sender & { onSent: () => void }) {
  const { c } = useTheme()
  // The account's address is only the starting value. A later change of the prop does not reach
  // the field, so the caller should mount this form once the address is known.
  const [email, setEmail] = useState(accountEmail)
  const [text, setText] = useState('')
  // Blank text counts as nothing typed, even when the address was edited. The memo hands on the
  // same object until one of the two fields changes.
  const typed = useMemo(() => (text.trim() ? { email, text } : undefined), [email, text])
  useKeptTyping('support', typed, (kept) => {
    setEmail(kept.email)
    setText(kept.text)
  })
  const { isBusy, error, submit } = useSubmit(failureText)
  const message = text.trim()

  const send = () =>
    submit(async () => {
      // The thanks depend on this call resolving: if it throws, onSent is skipped and useSubmit is
      // left to turn the failure into the error shown above the button.
      await askService('/api/support', { as: 'nobody', body: { message, email: email.trim(), shop } })
      onSent()
    })

  return (
    <>
      <Input
        aria-label={EMAIL}
        placeholder={EMAIL}
        keyboardType="email-address"
        autoCapitalize="none"
        autoCorrect={false}
        value={email}
        onChangeText={setEmail}
      />
      <Input
        multiline
        aria-label={MESSAGE}
        placeholder={MESSAGE}
        textAlignVertical="top"
        value={text}
        onChangeText={setText}
        style={styles.message}
      />
      <RefusalNote text={error} />
      <Button
        icon={<FlatIcon name="letter" size={20} color={c.accentInk} />}
        busy={isBusy}
        disabled={message.length < SHORTEST_MESSAGE}
        onPress={send}
      >
        إرسال
      </Button>
    </>
  )
}

function Thanks() {
  const { c } = useTheme()
  return (
    <View role="status" style={[styles.thanks, { backgroundColor: c.paidSoft }]}>
      <FlatIcon name="plain" color={c.paid} />
      <Text bold grow size={14} tone={c.paid}>
        وصلتنا رسالتك. سنرد قريبًا.
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  message: { minHeight: 110 },
  thanks: { flexDirection: 'row', alignItems: 'center', gap: 10, padding: 14, borderRadius: 10 },
})
