/*
 * Offers a button that shares a document's public link and, while there is a link, an action that
 * revokes it. Both work through one usePublicLink call and so share its link and busy state. The
 * revoking part also stands alone, for a bar with its own share control.
 */
import { View } from 'react-native'

import { Button } from '@/ui/controls/Button'
import { TextLink } from '@/ui/forms/TextLink'
import { FlatIcon } from '@/ui/icons/FlatIcon'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { type LinkedDocument, usePublicLink } from './usePublicLink'

type PublicLinkActionsProps = LinkedDocument & {
  /** The first line of what is sent. */
  caption: string
  /**
   * Holds back sharing only; revoking waits for nothing but isBusy.
   */
  disabled?: boolean
}

/** Sends a document's public link, and closes it again. */
export function PublicLinkActions({ caption, disabled, ...document }: PublicLinkActionsProps) {
  const { c } = useTheme()
  const { link, isBusy, share, revoke } = usePublicLink(document)
  return (
    <View style={{ gap: 6 }}>
      <Button
        variant="secondary"
        icon={<FlatIcon name="link-round" size={20} color={c.ink} />}
        busy={isBusy}
        disabled={disabled}
        onPress={() => share(caption)}
      >
        مشاركة الرابط
      </Button>
      {link && <RevokeLink disabled={isBusy} onPress={revoke} />}
    </View>
  )
}

export function RevokeLink(props: { disabled: boolean; onPress: () => void }) {
  return <TextLink label="إبطال الرابط" icon="link-broken-minimalistic" tone="debt" {...props} />
}
