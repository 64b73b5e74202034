import { Fragment, type ReactElement, useState } from 'react'
import { StyleSheet, View } from 'react-native'

import { formatCount } from '@/core/values/counted'
import { TextLink } from '@/ui/forms/TextLink'

type FoldedProps<Row> = {
  rows: readonly Row[]
  children: (row: Row) => ReactElement
  /** How many are shown before anybody asks for the rest. */
  atFirst?: number
  /** What the link to the rest is called. */
  more?: string
  /** Shows them all elsewhere: for a list that is too long to unfold. */
  onAll?: () => void
}

const MOST_AT_FIRST = 6

/** The first rows of a list, and the rest when they are asked for. */
export function Folded<Row extends { readonly key: string }>({
  rows,
  children,
  atFirst = MOST_AT_FIRST,
  more = `عرض الكل (${formatCount(rows.length)})`,
  onAll,
}: FoldedProps<Row>) {
  const [isOpen, setOpen] = useState(false)
  const shown = isOpen ? rows : rows.slice(0, atFirst)
  return (
    <>
      {shown.map((row) => (
        <Fragment key={row.key}>{children(row)}</Fragment>
      ))}
      {rows.length > atFirst && (
        <View style={styles.foot}>
          <TextLink label={isOpen ? 'أقل' : more} onPress={onAll ?? (() => setOpen(!isOpen))} />
        </View>
      )}
    </>
  )
}

const styles = StyleSheet.create({ foot: { paddingHorizontal: 14, paddingBottom: 10 } })
