/*
 * Shows one style as a row that opens its page, and holds the two ways into that route. Making a
 * style and opening one go through the same path and differ in the id alone.
 */
import { router } from 'expo-router'
import type { StyleFigures } from '@/core/catalogue/styleStock'
import { type ProductStyle, styleShape } from '@/core/catalogue/styles'
import type { RecordId } from '@/core/records/record'
import { counted, NOUNS } from '@/core/values/counted'
import { Chip } from '@/ui/controls/Chip'
import { PanelRow } from '@/ui/panels/PanelRow'
import { Muted } from '@/ui/text/Muted'

/**
 * Pushed, so going back returns to the list it was opened from.
 */
export const openStyle = (id: RecordId) => router.push({ pathname: '/style/[id]', params: { id } })

/**
 * `StyleScreen` compares the id with this very word to show an empty form, so the two must change
 * together.
 */
export const newStyle = () => openStyle('new')

/** A style in a list: its shape, how much of it is there, and how many sizes and colours run out. */
export function StyleRow({ style, figures }: { style: ProductStyle; figures: StyleFigures }) {
  // The chip counts `low`, while `out` only turns its colour: with three low and one of them out
  // it says 3, in the tone of a debt.
  const { low, out, pieces } = figures
  return (
    <PanelRow
      recordId={style.id}
      title={style.name}
      subtitle={[styleShape(style), style.season].filter(Boolean).join(' · ')}
      onPress={() => openStyle(style.id)}
      trailing={
        <>
          {low.length > 0 && <Chip tone={out.length > 0 ? 'debt' : 'warn'}>{`ناقص ${low.length}`}</Chip>}
          <Muted>{counted(pieces, NOUNS.piece)}</Muted>
        </>
      }
    />
  )
}
