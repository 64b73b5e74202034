/*
 * Gives each project status its tone; leaving one out won't compile.
 */
import type { ProjectStatus } from '@/core/projects/project'
import type { Tone } from '@/ui/theme/tones'

export const STATUS_TONE: Readonly<Record<ProjectStatus, Tone>> = {
  active: 'accent',
  paused: 'warn',
  done: 'neutral',
}
