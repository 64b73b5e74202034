/*
 * Shows the lines of an expense as rows of name, quantity, price and amount, with their total
 * below. It keeps no drafts itself: each edit builds a new list, hands it to onChange and is seen
 * once the parent passes that list back. Since an added line's field exists only after that round
 * trip, its key waits in a ref until the new list has been rendered, and then its name is focused.
 */
import { type Ref, use, useEffect, useRef } from 'react'
import { StyleSheet, type TextInput, View } from 'react-native'

import { formatMoney } from '@/core/values/money'
import { Button } from '@/ui/controls/Button'
import { IconButton } from '@/ui/controls/IconButton'
import { revealFocused } from '@/ui/flow/walk'
import { Input, NumericInput } from '@/ui/forms/Input'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { LineIcon } from '@/ui/icons/LineIcon'
import { kb } from '@/ui/keyboard/keyboard'
import { ScrollContext } from '@/ui/keyboard/ScrollContext'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { blankLine, draftsTotal, isPriced, type LineDraft, writtenAmount } from './lineDrafts'

/**
 * The drafts are controlled by the parent; onChange always receives the whole list, never a single
 * line.
 */
type LinesEditorProps = {
  drafts: readonly LineDraft[]
  onChange: (drafts: readonly LineDraft[]) => void
  decimals: number
  symbol: string
  /** Begins in the name of the first line. */
  autoFocus?: boolean
}

/** What an expense was made up of, line by line. The drafts belong to the form that shows it. */
export function LinesEditor({ drafts, onChange, decimals, symbol, autoFocus }: LinesEditorProps) {
  const { c } = useTheme()
  const { nameOf, focusNext } = useNewLineFocus(drafts)

  // Finds the line by key, not by position, and leaves the other drafts as the same objects.
  const change = (changed: LineDraft) =>
    onChange(drafts.map((draft) => (draft.key === changed.key ? changed : draft)))
  // Removing the only line puts a blank one in its place, so the editor is not left without
  // fields. The blank has a new key, so React mounts fresh fields for it.
  const remove = ({ key }: LineDraft) =>
    onChange(drafts.length > 1 ? drafts.filter((draft) => draft.key !== key) : [blankLine()])
  // focusNext comes before onChange, so the key is already waiting when the effect for the new
  // list runs.
  const add = () => {
    const line = blankLine()
    focusNext(line.key)
    onChange([...drafts, line])
  }

  // Only the last line gets onNext, and only once it has a name. The next key in a nameless last
  // line thus moves on past the list instead of adding one empty line after another.
  return (
    <View style={styles.editor}>
      {drafts.map((draft, at) => (
        <LineFields
          key={draft.key}
          draft={draft}
          place={at + 1}
          decimals={decimals}
          autoFocus={autoFocus && at === 0}
          nameRef={nameOf(draft.key)}
          onChange={change}
          onRemove={() => remove(draft)}
          onNext={at === drafts.length - 1 && draft.name.trim() ? add : undefined}
        />
      ))}
      <View style={styles.foot}>
        <Button variant="secondary" icon={<LineIcon name="plus" size={16} color={c.ink} />} onPress={add}>
          إضافة بند
        </Button>
        <View role="status" aria-label="المجموع" style={styles.total}>
          <Muted>المجموع</Muted>
          <Num bold size={18}>
            {formatMoney(draftsTotal(drafts, decimals), decimals)}
          </Num>
          <Muted size={12}>{symbol}</Muted>
        </View>
      </View>
    </View>
  )
}

type LineFieldsProps = {
  draft: LineDraft
  /**
   * Counts from 1. It numbers the accessibility labels, and lines after the first get a rule above
   * them.
   */
  place: number
  decimals: number
  autoFocus?: boolean
  nameRef: Ref<TextInput | null>
  onChange: (draft: LineDraft) => void
  onRemove: () => void
  /** What the "next" key does in the last field. Without it the walk goes on as usual. */
  onNext: (() => void) | undefined
}

function LineFields(props: LineFieldsProps) {
  const { draft, place, decimals, autoFocus, nameRef, onChange, onRemove, onNext } = props
  const { c } = useTheme()
  // With a quantity or price typed, the amount becomes read-only and shows the worked-out figure:
  // 2 at 1.5 gives 3. The price is then the last field to type in, so goOn is attached there
  // instead of to the amount.
  const hasPrice = isPriced(draft)
  // The returned value says whether the key was handled: true when a line was added, false when
  // there is no onNext.
  const goOn = () => {
    onNext?.()
    return onNext !== undefined
  }
  return (
    <View style={[styles.line, place > 1 && [styles.ruled, { borderColor: c.rule }]]}>
      <View style={styles.row}>
        <Input
          ref={nameRef}
          aria-label={`البند ${place}`}
          placeholder="البند"
          autoFocus={autoFocus}
          maxLength={120}
          value={draft.name}
          onChangeText={(name) => onChange({ ...draft, name })}
          style={styles.share}
        />
        <IconButton label={`حذف البند ${place}`} onPress={onRemove}>
          <FlatIcon name="trash-bin-trash" size={18} color={c.inkSoft} />
        </IconButton>
      </View>
      <View style={styles.row}>
        <NumericInput
          aria-label={`كمية البند ${place}`}
          placeholder="الكمية"
          value={draft.qty}
          onChangeText={(qty) => onChange({ ...draft, qty })}
          style={styles.share}
        />
        <NumericInput
          aria-label={`سعر البند ${place}`}
          placeholder="السعر"
          value={draft.price}
          onChangeText={(price) => onChange({ ...draft, price })}
          onFlowNext={hasPrice ? goOn : undefined}
          style={styles.share}
        />
        <NumericInput
          aria-label={`مبلغ البند ${place}`}
          placeholder="المبلغ"
          readOnly={hasPrice}
          value={hasPrice ? writtenAmount(draft, decimals) : draft.amount}
          onChangeText={(amount) => onChange({ ...draft, amount })}
          onFlowNext={hasPrice ? undefined : goOn}
          style={[styles.share, hasPrice && { color: c.inkSoft, backgroundColor: c.paperAlt }]}
        />
      </View>
    </View>
  )
}

/** Puts the cursor into the name of a line that was just added, once its field is there. */
function useNewLineFocus(drafts: readonly LineDraft[]) {
  // The name fields now mounted, by draft key. Both this and the awaited key are refs because
  // changing them must not cause a render.
  const names = useRef(new Map<string, TextInput>())
  const awaited = useRef<string>(undefined)
  const scroll = use(ScrollContext)

  // biome-ignore lint/correctness/useExhaustiveDependencies: the new line's field comes with the new list
  useEffect(() => {
    // Typing changes the drafts too, but then no key is waiting and the effect stops here. The key
    // is cleared at once, so a later edit does not pull the cursor back.
    const key = awaited.current
    if (!key) return
    awaited.current = undefined
    // Focus waits for the next frame. If the keyboard is already up, the focused field is also
    // scrolled into view.
    const frame = requestAnimationFrame(() => {
      names.current.get(key)?.focus()
      if (scroll && kb.visible) revealFocused(scroll)
    })
    // Drops a pending focus when the editor goes away or the list changes again.
    return () => cancelAnimationFrame(frame)
  }, [drafts, scroll])

  return {
    // React calls this with null when the field is unmounted or the ref is replaced, so the map
    // holds no fields that are gone.
    nameOf: (key: string) => (field: TextInput | null) => {
      if (field) names.current.set(key, field)
      else names.current.delete(key)
    },
    focusNext: (key: string) => {
      awaited.current = key
    },
  }
}

const styles = StyleSheet.create({
  editor: { gap: 12 },
  line: { gap: 8 },
  ruled: { borderTopWidth: StyleSheet.hairlineWidth, paddingTop: 12 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  share: { flex: 1 },
  foot: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 12,
  },
  total: { flexDirection: 'row', alignItems: 'baseline', gap: 6 },
})
