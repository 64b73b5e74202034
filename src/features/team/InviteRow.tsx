/*
 * Draws one invite with its code, role, uses and state, and lets a live one be shared or revoked.
 * The same state text is shown in the row and sent in the message, so the two agree.
 */
import { StyleSheet, View } from 'react-native'

import { ROLE_LABEL } from '@/core/team/membership'
import { inviteLink } from '@/features/account/join/inviteCode'
import { showAlert } from '@/platform/device/alerts'
import { shareText } from '@/platform/device/share'
import { publicOriginIfSet } from '@/store/service'
import { useCurrentDay } from '@/store/views/currentDay'
import type { InviteEntry } from '@/store/webService/invites'
import { IconButton } from '@/ui/controls/IconButton'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { Muted } from '@/ui/text/Muted'
import { Num } from '@/ui/text/Num'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { inviteState, isFinished } from './wording'

/**
 * Without onRevoke there is no revoke button, which is how InviteInstead uses the row. A finished
 * invite is dimmed and loses both buttons, even when onRevoke is given.
 */
export function InviteRow({ invite, onRevoke }: { invite: InviteEntry; onRevoke?: () => void }) {
  const { c } = useTheme()
  const { pretty, role, uses, maxUses } = invite
  // The state is worked out against the current day, so it can change while the invite itself does
  // not.
  const state = inviteState(invite, useCurrentDay())
  const isLive = !isFinished(invite)
  return (
    <View style={[styles.row, { borderColor: c.ruleSoft }, !isLive && styles.finished]}>
      <View style={styles.words}>
        <Num bold size={20} tone={isLive ? c.ink : c.muted}>
          {pretty}
        </Num>
        <Muted size={12}>{`${ROLE_LABEL[role]} · ${uses}/${maxUses} · ${state}`}</Muted>
      </View>
      {isLive && (
        <>
          <IconButton label="أرسل الرمز" onPress={() => send(invite, state)}>
            <FlatIcon name="plain" size={20} color={c.accentFg} />
          </IconButton>
          {onRevoke && (
            <IconButton label="ألغِ الدعوة" onPress={onRevoke}>
              <FlatIcon name="trash-bin-trash" size={20} color={c.debt} />
            </IconButton>
          )}
        </>
      )}
    </View>
  )
}

async function send({ code, pretty }: InviteEntry, expiry: string): Promise<void> {
  // A list of one or none, so that a missing public address leaves no empty line: the message has
  // three lines with the link and two without.
  const link = publicOriginIfSet() ? [inviteLink(code)] : []
  const outcome = await shareText([`رمز الدعوة إلى فريقنا في سابرل: ${pretty}`, expiry, ...link].join('\n'))
  // Only a copy needs explaining, since the user must still paste it somewhere. Other outcomes end
  // without a message.
  if (outcome === 'copied') showAlert({ title: 'نُسخت الدعوة', message: 'الصقها في رسالة إلى من تدعوه.' })
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingTop: 12,
    borderTopWidth: StyleSheet.hairlineWidth,
  },
  words: { flex: 1 },
  finished: { opacity: 0.6 },
})
