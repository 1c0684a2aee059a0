import type FaceRegistrationCtrl from '../../screens/attendance/clocks/FaceRegistrationCtrl.ts'
import { FaceRegistration } from './FaceRegistration.tsx'

export default function FaceRegistrationView({ screen }: { screen: FaceRegistrationCtrl }) {
  return <FaceRegistration screen={screen} webcam={screen.webcam} action="Take Photo" take={() => screen.takePhoto()} />
}
