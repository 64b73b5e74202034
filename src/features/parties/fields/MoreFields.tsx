import { type PropsWithChildren, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import { filledLabel } from '@/core/parties/partyForms'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Appear } from '@/ui/motion/Appear'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

type MoreFieldsProps = PropsWithChildren<{
  /** How many of the fields inside hold something. */
  filled: number
  startsOpen?: boolean
  /** A field inside stops the saving: it stays in view until it is put right. */
  invalid?: boolean
  /** Says what is inside while nothing is filled in. */
  summary?: string
}>

const TITLE = 'تفاصيل إضافية'

/** The optional fields of a party's form, which most people never need. */
export function MoreFields({
  filled,
  startsOpen = false,
  invalid,
  summary = 'كلها اختيارية',
  children,
}: MoreFieldsProps) {
  const { c } = useTheme()
  const [isOpen, setOpen] = useState(startsOpen)
  // For good: an address counts as right while its end is still being typed.
  if (invalid && !isOpen) setOpen(true)
  return (
    <Card style={styles.card}>
      <Pressable
        role="button"
        aria-label={TITLE}
        aria-expanded={isOpen}
        onPress={() => setOpen(!isOpen)}
        style={({ pressed }) => [styles.head, pressed && { backgroundColor: c.cardAlt }]}
      >
        <View style={styles.words}>
          <Text bold>{TITLE}</Text>
          <Muted size={12} numberOfLines={1}>
            {!isOpen && filled > 0 ? filledLabel(filled) : summary}
          </Muted>
        </View>
        <LineIcon name={isOpen ? 'up' : 'down'} color={c.muted} />
      </Pressable>
      {isOpen && <Appear style={styles.fields}>{children}</Appear>}
    </Card>
  )
}

export function FieldGroup({ title, children }: PropsWithChildren<{ title?: string }>) {
  return (
    <View style={styles.group}>
      {title ? (
        <Muted bold size={12}>
          {title}
        </Muted>
      ) : null}
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  card: { padding: 0, overflow: 'hidden' },
  head: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 60, paddingHorizontal: 16 },
  words: { flex: 1 },
  fields: { gap: 22, padding: 16, paddingTop: 6 },
  group: { gap: 14 },
})
