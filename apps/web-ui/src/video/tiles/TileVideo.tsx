import { useEffect, useRef } from 'react'

/** The picture of a stream. It is silent: whoever plays the sound knows how loud people want it. */
export function TileVideo({ stream, className }: { stream: MediaStream; className?: string }) {
  const video = useRef<HTMLVideoElement>(null)
  useEffect(() => {
    const shown = video.current!
    // React sets no such property before the picture is there.
    shown.muted = true
    shown.srcObject = stream
    shown.play().catch(() => {})
    return () => {
      shown.srcObject = null
    }
  }, [stream])
  return <video ref={video} className={className} autoPlay playsInline muted />
}
