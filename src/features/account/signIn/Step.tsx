/** The frame that every step after the first stands in, and its small parts. */
import { Children, Fragment, isValidElement, type PropsWithChildren, type ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

import { IconButton } from '@/ui/controls/IconButton'
import { RefusalNote } from '@/ui/forms/RefusalNote'
import { Icon3D, type PictureName } from '@/ui/icons/Icon3D'
import { LineIcon } from '@/ui/icons/LineIcon'
import { Appear } from '@/ui/motion/Appear'
import { Muted } from '@/ui/text/Muted'
import { Text } from '@/ui/text/Text'
import { useTheme } from '@/ui/theme/ThemeProvider'
import { type Tone, toneColors } from '@/ui/theme/tones'
import type { Attempts } from './useAttempts'

/**
 * What a step takes from its caller and spreads on into Step, as StaffStep does. Of the attempts,
 * Step itself reads only the error and the notice.
 */
export type StepFrame = { attempts: Attempts; onBack: () => void }

type StepProps = PropsWithChildren<
  StepFrame & {
    picture: PictureName
    title: string
    lead: ReactNode
    /** The lesser ways on. They stand last, so that a refusal shows right under the button. */
    links?: ReactNode
  }
>

/**
 * Returns a fragment, so the back button and the body are laid out by whatever holds the step. The
 * button stands outside Appear and takes no part in its motion. The error goes to RefusalNote
 * untested, while an empty notice is left out here.
 */
export function Step({ attempts, onBack, picture, title, lead, links, children }: StepProps) {
  const { c } = useTheme()
  return (
    <>
      <View style={styles.back}>
        <IconButton label="رجوع" onPress={onBack}>
          <LineIcon name="back" size={22} color={c.inkSoft} />
        </IconButton>
      </View>
      <Appear style={styles.step}>
        <View style={styles.heading}>
          <Icon3D name={picture} size={72} />
          <Text role="heading" aria-level={1} bold size={24} align="center">
            {title}
          </Text>
          <Text size={14.5} align="center" tone={c.inkSoft}>
            {lead}
          </Text>
        </View>
        {children}
        <RefusalNote text={attempts.error} />
        {attempts.notice && <Notice tone="accent" text={attempts.notice} />}
        {links}
      </Appear>
    </>
  )
}

/**
 * The polite live region lets a screen reader finish what it is saying before it reads the notice.
 * Children stand under the text, on the same ground.
 */
export function Notice({ tone, text, children }: PropsWithChildren<{ tone: Tone; text: string }>) {
  const { bg, fg } = toneColors(useTheme().c, tone)
  return (
    <View role="status" aria-live="polite" style={[styles.notice, { backgroundColor: bg }]}>
      <Text bold size={12.5} tone={fg}>
        {text}
      </Text>
      {children}
    </View>
  )
}

/** Links side by side, with a dot between each two. */
export function LinkRow({ children }: PropsWithChildren) {
  // toArray drops null and booleans and gives each element a key; the filter then drops bare text.
  // So a link left out by a condition leaves no stray dot: [A, false, B] gives two links with one
  // dot between them.
  const links = Children.toArray(children).filter(isValidElement)
  return (
    <View style={styles.links}>
      {links.map((link, place) => (
        <Fragment key={link.key}>
          {place > 0 && <Muted aria-hidden>·</Muted>}
          {link}
        </Fragment>
      ))}
    </View>
  )
}

/**
 * A Fragment adds no view, so the gap of links falls on both sides of each dot.
 */
const styles = StyleSheet.create({
  back: { alignSelf: 'flex-start' },
  step: { gap: 12 },
  heading: { alignItems: 'center', gap: 2, paddingBottom: 12, paddingHorizontal: 12 },
  notice: { paddingHorizontal: 12, paddingVertical: 10, borderRadius: 10 },
  links: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'center', gap: 12 },
})
