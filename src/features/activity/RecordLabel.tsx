import { Num } from '@/ui/text/Num'
import { Text } from '@/ui/text/Text'
import { splitLabel } from './wording'

/** What was changed. Long names of goods often differ only at their end. */
export function RecordLabel({ label }: { label: string }) {
  const { words, number } = splitLabel(label)
  return (
    <Text bold size={14} numberOfLines={2} grow>
      {words}
      {number ? (
        <Num bold size={14}>
          {number}
        </Num>
      ) : null}
    </Text>
  )
}
