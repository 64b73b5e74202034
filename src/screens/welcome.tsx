/*
 * Draws the welcome page, with nothing read from the address.
 */
import { Welcome } from '@/features/onboarding/welcome/Welcome'

export default function WelcomeRoute() {
  return <Welcome />
}
