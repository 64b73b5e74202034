/*
 * Draws the header of a party's page and, under it, the switch between its two faces. It holds no
 * state: the caller passes the current face, hears of a turn through `onTurn` and draws the
 * matching content itself.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

import { IconButton } from '@/ui/controls/IconButton'
import { Segmented } from '@/ui/controls/Segmented'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { PageHeader } from '@/ui/page/PageHeader'
import { FittedNum } from '@/ui/text/FittedNum'
import { useTheme } from '@/ui/theme/ThemeProvider'

/**
 * `as const` keeps the values as literals, from which the type below is built.
 */
const FACES = [
  { value: 'account', label: 'الحساب' },
  { value: 'details', label: 'التفاصيل' },
] as const

/**
 * Follows the list above, so a face added there widens the type for the callers as well.
 */
export type PartyFace = (typeof FACES)[number]['value']

type PartyHeadProps = {
  name: string
  /** The party's picture, before the name. */
  avatar: ReactNode
  /**
   * Missing or empty, it gives way to words saying there is no number.
   */
  phone: string | undefined
  /**
   * Names the edit button, which shows only an icon. It goes unused when `onEdit` is absent.
   */
  editLabel: string
  /** Absent for whoever only looks. */
  onEdit: (() => void) | undefined
  face: PartyFace
  /**
   * Must lead to a new `face` from the caller, or the switch stays where it was.
   */
  onTurn: (face: PartyFace) => void
}

/** The top of a party's page: who it is, and the way between its account and its details. */
export function PartyHead(props: PartyHeadProps) {
  const { name, avatar, phone, editLabel, onEdit, face, onTurn } = props
  const { c } = useTheme()
  return (
    <>
      <PageHeader
        title={name}
        titleLines={0}
        leading={avatar}
        subtitle={
          phone ? (
            <FittedNum size={14} tone={c.muted}>
              {phone}
            </FittedNum>
          ) : (
            'بدون رقم'
          )
        }
        back
        action={
          onEdit && (
            <IconButton label={editLabel} onPress={onEdit}>
              <FlatIcon name="pen-new-square" size={20} color={c.inkSoft} />
            </IconButton>
          )
        }
      />
      <View style={styles.faces}>
        <Segmented options={FACES} value={face} onChange={onTurn} />
      </View>
    </>
  )
}

const styles = StyleSheet.create({ faces: { paddingHorizontal: 16 } })
