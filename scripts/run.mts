import { spawn } from 'node:child_process'
import { once } from 'node:events'

/** Runs a command line with its output on ours, and tells whether it succeeded. */
export async function succeeds(command: string, env: Record<string, string> = {}): Promise<boolean> {
  const child = spawn(command, { shell: true, stdio: 'inherit', env: { ...process.env, ...env } })
  const [status] = await once(child, 'close')
  return status === 0
}
