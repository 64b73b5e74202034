/*
 * Shows a floating bar while a selection is active: a button that ends it, the count, a switch
 * between all and none, and a row of actions. All state lives in the `selection` passed in, and
 * the bar calls its `clear` and `setAll`. The count comes from the selected ids, while the switch
 * looks at the ids the list shows, so the two numbers can differ under a filter.
 */
import { Pressable, StyleSheet, View } from 'react-native'

import { FlatIcon, type FlatIconName } from '@/ui/icons/FlatIcon'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Card } from '@/ui/page/Card'
import { useNoCreateButton } from '@/ui/page/dock'
import { FloatingBar } from '@/ui/page/FloatingBar'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { shadow, TOUCH_TARGET } from '@/ui/theme/tokens'
import { toneColors } from '@/ui/theme/tones'
import type { MenuChoice } from './rowRecord'
import type { SelectionState } from './useSelection'

/**
 * The icon is optional in a `MenuChoice`, but a bar button always draws one, so here it is
 * required.
 */
export type BarAction = MenuChoice & { readonly icon: FlatIconName }

type SelectionBarProps = {
  selection: SelectionState
  /** The ids that the list shows now, after its filters. */
  shown: readonly string[]
  /** Each decides for itself whether the selection ends with it. */
  actions: readonly BarAction[]
  aboveTabs?: boolean
  /** What it says in place of the bare number. */
  label?: string
}

/** What a list keeps free under its last row while the bar stands over it. */
export const SELECTION_BAR_ROOM = 112

/** How many are selected, and what can be done with them. */
export function SelectionBar({ selection, shown, actions, aboveTabs, label }: SelectionBarProps) {
  const { c } = useTheme()
  // Has to stand above the early return, since hooks must run in the same order on every render.
  // It is therefore told of an inactive selection too.
  useNoCreateButton(selection.active)
  if (!selection.active) return null

  // `every` is true for an empty list, so without the length check a list with nothing to show
  // would offer to unselect all. With `a` and `b` shown and only `a` selected, the button reads
  // "all (2)" and passes both to `setAll`. `has` is handed over bare, so it must work without its
  // object.
  const hasAll = shown.length > 0 && shown.every(selection.has)
  return (
    <FloatingBar aboveTabs={aboveTabs}>
      <Card style={[styles.bar, { borderColor: c.rule }]}>
        <View style={styles.line}>
          <Pressable role="button" aria-label="إلغاء التحديد" onPress={selection.clear} style={styles.target}>
            <View style={[styles.close, { backgroundColor: c.paperAlt }]}>
              <LineIcon name="close" size={16} stroke={2.6} color={c.inkSoft} />
            </View>
          </Pressable>
          <Text bold grow aria-live="polite">
            {label ?? `${selection.ids.size} محدد`}
          </Text>
          <Pressable
            role="button"
            onPress={hasAll ? selection.clear : () => selection.setAll(shown)}
            style={styles.target}
          >
            <Text bold size={13} tone={c.accentFg}>
              {hasAll ? 'إلغاء الكل' : `الكل (${shown.length})`}
            </Text>
          </Pressable>
        </View>
        <View style={styles.line}>
          {actions.map((action) => (
            <BarButton key={action.key} action={action} disabled={selection.ids.size === 0} />
          ))}
        </View>
      </Card>
    </FloatingBar>
  )
}

/**
 * Disabled while no id is selected, which is tested apart from `active`: the bar can stand there
 * with its buttons dimmed.
 */
function BarButton({ action, disabled }: { action: BarAction; disabled: boolean }) {
  const { label, icon, danger, onPress } = action
  const { bg, fg } = toneColors(useTheme().c, danger ? 'debt' : 'accent')
  return (
    <Pressable
      role="button"
      aria-label={label}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [
        styles.button,
        { backgroundColor: bg },
        (pressed || disabled) && styles.dimmed,
      ]}
    >
      <FlatIcon name={icon} size={20} color={fg} />
      <Text bold size={13.5} numberOfLines={1} tone={fg}>
        {label}
      </Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  bar: { gap: 4, borderWidth: 1, boxShadow: shadow.bar, borderRadius: 22, padding: 12, paddingTop: 6 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  target: { minWidth: TOUCH_TARGET, minHeight: TOUCH_TARGET, alignItems: 'center', justifyContent: 'center' },
  close: { padding: 7, borderRadius: 15 },
  button: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    minHeight: TOUCH_TARGET,
    borderRadius: 14,
  },
  dimmed: { opacity: 0.55 },
})
