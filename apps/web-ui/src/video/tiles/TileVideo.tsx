import { useEffect, useRef } from 'react'

/** More than any page sends. The largest that there can be take a gigabyte, whatever they show. */
const MOST_PIXELS = 10_000_000

/** The picture of a stream. It is silent: whoever plays the sound knows how loud people want it. */
export function TileVideo({
  stream,
  className,
  onTooLarge,
}: {
  stream: MediaStream
  className?: string
  onTooLarge?(): void
}) {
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
  return (
    <video
      ref={video}
      className={className}
      autoPlay
      playsInline
      muted
      onResize={({ currentTarget: { videoWidth, videoHeight } }) =>
        videoWidth * videoHeight > MOST_PIXELS && onTooLarge?.()
      }
    />
  )
}
