import type { VideoBroadcastMode } from '@brondal/shared/video/records.ts'
import type { DialogProps } from '../../store/subject.ts'
import { CameraPicker } from './CameraPicker.tsx'
import { ScreenPicker } from './ScreenPicker.tsx'
import './picker.css'

/** Asks people what they want to send to the others in their channel. */
export const VideoSourcePicker = ({ target, onClose }: DialogProps<{ mode: VideoBroadcastMode }>) =>
  target.mode === 'screen' ? <ScreenPicker onClose={onClose} /> : <CameraPicker onClose={onClose} />
