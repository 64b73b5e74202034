import { type Href, router, useLocalSearchParams } from 'expo-router'
import { useEffect } from 'react'

import { isOwnLink } from '@/core/pages'
import { isStaffRole } from '@/core/team/membership'
import { isDemoType } from './demoTypes'

type Controller = typeof import('./demoController')

// Spelled out so that the bundler can fold it, and leave the demos out of an ordinary build.
const startDemo: Controller['startDemo'] | undefined =
  process.env.EXPO_PUBLIC_SHOTS === '1' ? require('./demoController').startDemo : undefined

/** The address that starts a demo and then gives way to another page. In an ordinary build it only gives way. */
export function DemoDoor() {
  const { role, type, fresh, to } = useLocalSearchParams<{
    role?: string
    type?: string
    fresh?: string
    to?: string
  }>()

  useEffect(() => {
    startDemo?.(isStaffRole(role) ? role : 'owner', isDemoType(type) ? type : undefined, fresh === '1')
    router.replace(isOwnLink(to) ? (to as Href) : '/home')
  }, [role, type, fresh, to])

  return null
}
