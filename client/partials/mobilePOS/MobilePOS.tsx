/** Shows nothing: its screen only leads on. */
export default function MobilePOS() {
  return null
}
