/*
 * Adds a tag by typing its name or by choosing a preset. The keyboard's done key, the button and
 * the presets all end in the same function, which cleans the name, turns away empty or existing
 * ones and hands the rest over to be saved.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { saleTagNamed } from '@/books/sales/saleTagNamed'
import { cleanTagName, TAG_NAME_MAX } from '@/core/sales/saleTags'
import type { SaleTag } from '@/core/settings/areaSettings'
import { TagPresets } from '@/features/sales/tags/TagPresets'
import { Button } from '@/ui/controls/Button'
import { Hint } from '@/ui/forms/Hint'
import { Input } from '@/ui/forms/Input'
import { LineIcon } from '@/ui/icons/LineIcon'
import { alertRefusal } from '@/ui/notices/refusals'
import { Card } from '@/ui/page/Card'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'

const TITLE = 'وسم جديد'

export function NewTagCard({ tags }: { tags: readonly SaleTag[] }) {
  const { c } = useTheme()
  const [text, setText] = useState('')

  // A typed name comes without a colour, which is then left to `saleTagNamed`.
  const add = (typed: string, color?: string) => {
    const name = cleanTagName(typed)
    // The cleaned name is compared, since the raw text could differ from an existing tag by
    // characters that cleaning changes. A duplicate leaves the text in the field to be altered.
    if (!name || tags.some((tag) => tag.name === name)) return
    saleTagNamed(name, color).catch(alertRefusal)
    // The field empties without waiting for the save, ready for the next name; a refusal shows up
    // as an alert.
    setText('')
  }

  return (
    <Card style={styles.card}>
      <Text role="heading" aria-level={2} bold>
        {TITLE}
      </Text>
      <View style={styles.line}>
        <Input
          aria-label={TITLE}
          placeholder="مثل: تم الترحيل"
          maxLength={TAG_NAME_MAX}
          returnKeyType="done"
          value={text}
          onChangeText={setText}
          onSubmitEditing={() => add(text)}
          style={styles.rest}
        />
        <Button
          icon={<LineIcon name="plus" color={c.accentInk} />}
          disabled={!cleanTagName(text)}
          onPress={() => add(text)}
        >
          أضف
        </Button>
      </View>
      <TagPresets tags={tags} onAdd={add} />
      <Hint>
        ضع الوسم من صفحة الفاتورة، أو اضغط مطوّلًا على فاتورة في «الحركات» لتحدد عدة فواتير وتضعه عليها معًا.
      </Hint>
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 8 },
  line: { flexDirection: 'row', gap: 8 },
  rest: { flex: 1 },
})
