import { useEffect, useState } from 'react'

/** A sign that shows for a moment after it was set, such as "copied". */
export function useBriefly(ms: number): [isOn: boolean, show: () => void] {
  const [isOn, setOn] = useState(false)
  useEffect(() => {
    if (!isOn) return
    const timer = setTimeout(() => setOn(false), ms)
    return () => clearTimeout(timer)
  }, [isOn, ms])
  return [isOn, () => setOn(true)]
}
