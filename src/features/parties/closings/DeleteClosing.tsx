import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { deleteClosing } from '@/books/parties/closings'
import type { RecordId } from '@/core/records/record'
import { Button } from '@/ui/controls/Button'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { alertRefusal } from '@/ui/notices/refusals'
import { Card } from '@/ui/page/Card'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

/** The button that deletes a closing, and the question that takes its place. */
export function DeleteClosing({ id, onDeleted }: { id: RecordId; onDeleted: () => void }) {
  const { c } = useTheme()
  const [isAsking, setAsking] = useState(false)
  const remove = () => deleteClosing(id).then(onDeleted, (error) => alertRefusal(error, 'تعذّر الحذف'))

  if (!isAsking) {
    const bin = <FlatIcon name="trash-bin-trash" size={18} color={c.debt} />
    return (
      <Button variant="danger" icon={bin} onPress={() => setAsking(true)}>
        حذف الفاتورة النهائية
      </Button>
    )
  }
  return (
    <Card role="alert" style={[styles.card, { borderColor: c.debt }]}>
      <Text bold>حذف هذه الفاتورة النهائية؟</Text>
      <Muted>
        تعود الحركات كما كانت تمامًا، ولا يتغيّر رصيد الزبون بشيء، الفاتورة النهائية لا تحرّك مالًا، إنما تجمع ما
        جرى في ورقة واحدة.
      </Muted>
      <View style={styles.pair}>
        <Button variant="danger" onPress={remove} style={styles.half}>
          نعم، احذف
        </Button>
        <Button variant="secondary" onPress={() => setAsking(false)} style={styles.half}>
          رجوع
        </Button>
      </View>
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 8, borderWidth: 1 },
  pair: { flexDirection: 'row', gap: 10, marginTop: 4 },
  half: { flex: 1 },
})
