import type FaceRegistrationMobileCtrl from '../../screens/attendance/clocks/FaceRegistrationMobileCtrl.ts'
import { FaceRegistration } from './FaceRegistration.tsx'

export default function FaceRegistrationMobileView({ screen }: { screen: FaceRegistrationMobileCtrl }) {
  return <FaceRegistration screen={screen} action="Take a photo" take={() => screen.openCamera()} />
}
