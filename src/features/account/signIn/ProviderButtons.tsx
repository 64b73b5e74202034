/*
 * Offers the buttons for signing in with Google and Apple, and runs each through the attempts
 * shared by the whole sign-in screen. A provider that is unavailable gets no button, and with
 * neither of them nothing is drawn. Colours follow the theme but come from the fixed tones below.
 */
import { appleSignIn } from '@/platform/signIn/apple'
import { authCodeOf } from '@/platform/signIn/authError'
import { googleSignIn } from '@/platform/signIn/google'
import { AppleMark, GoogleMark } from '@/ui/brand/marks'
import { PillButton } from '@/ui/controls/PillButton'
import { useTheme } from '@/ui/theme/ThemeProvider'
import type { Attempts } from './useAttempts'

/** The providers prescribe these, so they are not the palette's. */
export const PROVIDER_TONES = {
  dark: { ground: '#000000', ink: '#ffffff', border: '#000000' },
  light: { ground: '#ffffff', ink: '#1f1f1f', border: '#dadce0' },
  'google-dark': { ground: '#131314', ink: '#e3e3e3', border: '#8e918f' },
} as const

/**
 * The keys double as the names of the attempts, so busy can be compared with them directly.
 */
const PROVIDERS = {
  google: { client: googleSignIn, failure: 'تعذّر تسجيل الدخول. تأكد من الإنترنت وحاول مجددًا.' },
  apple: { client: appleSignIn, failure: 'تعذّر تسجيل الدخول بحساب Apple. حاول مجددًا.' },
}

/**
 * Worked out once when the module loads; FirstStep uses it to decide whether e-mail becomes the
 * main button.
 */
export const HAS_PROVIDER = googleSignIn.isAvailable || appleSignIn.isAvailable

/** Google and Apple, each only where this build and this device can sign in with it. */
export function ProviderButtons({ attempts: { busy, attempt } }: { attempts: Attempts }) {
  const { isDark } = useTheme()
  // Apple's button contrasts with the page: the light tone on a dark theme and the dark one on a
  // light theme. Its mark takes the ink of the same tone.
  const appleTone = PROVIDER_TONES[isDark ? 'light' : 'dark']

  function controlOf(provider: keyof typeof PROVIDERS) {
    const { client, failure } = PROVIDERS[provider]
    const explain = (error: unknown) => {
      // Only the code: the error itself may carry a credential.
      console.warn(`signin/${provider}`, authCodeOf(error))
      // Each failure of a provider gets the same text; the code goes only to the console.
      return failure
    }
    // The running provider's button shows as busy, while both are disabled during any attempt,
    // including one by e-mail or password.
    return {
      busy: busy === provider,
      disabled: busy !== null,
      onPress: () => attempt(provider, client.signIn, explain),
    }
  }

  return (
    <>
      {googleSignIn.isAvailable && (
        <PillButton
          label="المتابعة بحساب Google"
          mark={<GoogleMark />}
          tone={PROVIDER_TONES[isDark ? 'google-dark' : 'light']}
          {...controlOf('google')}
        />
      )}
      {appleSignIn.isAvailable && (
        <PillButton
          label="المتابعة بحساب Apple"
          mark={<AppleMark color={appleTone.ink} />}
          tone={appleTone}
          {...controlOf('apple')}
        />
      )}
    </>
  )
}
