import { TileVideo } from '../tiles/TileVideo.tsx'
import './camera-video.css'

/** The own camera as people know their face: from the mirror. Others see it the right way round. */
export const CameraVideo = ({ stream, className = '' }: { stream: MediaStream; className?: string }) => (
  <TileVideo stream={stream} className={`mirrored ${className}`} />
)
