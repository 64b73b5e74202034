/** The sheet of choices: behind a row's long press, behind three dots, or opened by a screen itself. */
import { useEffect, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

import { NO_ROWS } from '@/core/records/lists'
import { IconButton } from '@/ui/controls/IconButton'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { LineIcon } from '@/ui/icons/LineIcon'
import { BottomSheet } from '@/ui/sheets/BottomSheet'
import { Grabber } from '@/ui/sheets/Grabber'
import { SheetScrollView } from '@/ui/sheets/SheetScrollView'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { dangerLast, type MenuChoice, menuChoices, type RowRecord } from './rowRecord'

type Menu = { readonly items: readonly MenuChoice[]; readonly title?: string }

const MORE = 'المزيد'

/** `sheet` is placed in the screen. `open` shows the given items and title, or with no argument the defaults. */
export function useMenu(defaultItems: readonly MenuChoice[] = NO_ROWS, defaultTitle?: string) {
  const [menu, setMenu] = useState<Menu>()

  // Does nothing for an empty list, so no empty sheet appears. Options replace the default title
  // even when they carry none: `open({ items })` shows no title, while `open()` shows the default
  // one.
  const open = (options?: Partial<Menu>) => {
    const items = options?.items ?? defaultItems
    if (items.length === 0) return
    setMenu({
      items: dangerLast(items),
      title: options ? options.title : defaultTitle,
    })
  }

  // The sheet is returned as an element, and nothing appears unless the caller renders it. Closing
  // drops the menu, and a missing menu is what makes the sheet invisible.
  return { open, sheet: <MenuSheet menu={menu} onClose={() => setMenu(undefined)} /> }
}

function MenuSheet({ menu, onClose }: { menu: Menu | undefined; onClose: () => void }) {
  const { c } = useTheme()
  // Closes before it runs the choice. A choice may open another menu through the same state, and
  // closing afterwards would wipe that one out.
  const choose = (item: MenuChoice) => {
    onClose()
    item.onPress()
  }

  return (
    <BottomSheet
      visible={Boolean(menu)}
      onClose={onClose}
      label={menu?.title || MORE}
      style={[styles.sheet, { backgroundColor: c.paper }]}
    >
      <Grabber />
      <SheetScrollView contentContainerStyle={styles.choices}>
        {menu?.title ? (
          <Text bold align="center">
            {menu.title}
          </Text>
        ) : null}
        {menu?.items.map((item) => (
          <Pressable
            key={item.key}
            role="button"
            onPress={() => choose(item)}
            style={({ pressed }) => [
              styles.choice,
              { borderColor: c.ruleSoft, backgroundColor: pressed ? c.cardAlt : c.card },
            ]}
          >
            {item.icon && <FlatIcon name={item.icon} size={20} color={item.danger ? c.debt : c.accentFg} />}
            <View style={styles.words}>
              <Text bold tone={item.danger ? c.debt : c.ink}>
                {item.label}
              </Text>
              {item.detail ? <Muted size={12}>{item.detail}</Muted> : null}
            </View>
          </Pressable>
        ))}
      </SheetScrollView>
    </BottomSheet>
  )
}

type MoreMenuProps = { items: readonly MenuChoice[]; label?: string; size?: number }

export function MoreMenu({ items, label = MORE, size = 20 }: MoreMenuProps) {
  const { c } = useTheme()
  // The items become the defaults, so `open()` needs no argument. The hook stands before the early
  // return because its order must not depend on the number of items.
  const { open, sheet } = useMenu(items)
  if (items.length === 0) return null
  return (
    <>
      <IconButton label={label} onPress={() => open()}>
        <LineIcon name="more" size={size} stroke={3} color={c.inkSoft} />
      </IconButton>
      {sheet}
    </>
  )
}

/**
 * Links rows to the sheet without a context or props. It is set only while a `RowMenuHost` is
 * mounted.
 */
let menuOpener: ((menu: Menu) => void) | undefined

/**
 * Without a mounted host this silently does nothing.
 */
export function openRowMenu(menu: Menu): void {
  menuOpener?.(menu)
}

/** For a row whose tap shows what can be done with its record, where there is no page to open. */
export function openRecordMenu({ title, menu }: RowRecord): void {
  // A record without a menu gives an empty list, which `open` ignores.
  openRowMenu({ title, items: menuChoices(menu) })
}

/** The one sheet that all rows share. The shell mounts it above the pages. */
export function RowMenuHost() {
  const { open, sheet } = useMenu()
  // Has no dependency list on purpose of effect: `open` is a new function on each render, and the
  // effect registers the latest one after clearing the one before. The cleanup clears whatever is
  // registered, so only one host may be mounted at a time.
  useEffect(() => {
    menuOpener = open
    return () => {
      menuOpener = undefined
    }
  })
  return sheet
}

const styles = StyleSheet.create({
  words: { flex: 1 },
  sheet: { paddingTop: 8 },
  choices: { gap: 8, padding: 16, paddingTop: 4 },
  choice: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    padding: 14,
    borderRadius: 16,
    borderWidth: StyleSheet.hairlineWidth,
  },
})
