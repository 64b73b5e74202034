import type { ComponentProps, PropsWithChildren } from 'react'

import type { ModuleId } from '@/core/trade/modules'
import { useHasModule, useSettingsLoaded } from '@/store/views/settings'
import { StatePage } from './StatePage'

type ModuleGateProps = PropsWithChildren<{
  module: ModuleId
  /** Heads the page in place of which this stands. */
  title: string
  subtitle?: string
  /** That it is switched off, and how to switch it on. */
  off: ComponentProps<typeof StatePage>['empty']
}>

/** A page that only a business with this module has, and that is not drawn before that is known. */
export function ModuleGate({ module, title, subtitle, off, children }: ModuleGateProps) {
  const isLoaded = useSettingsLoaded()
  const isOn = useHasModule(module)
  if (isLoaded && isOn) return children
  return <StatePage title={title} subtitle={subtitle} empty={isLoaded ? off : undefined} />
}
