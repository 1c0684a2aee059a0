import type { TutorialStep } from '../../core/tutorial/TutorialStep.ts'

/** Shows a newcomer where the Human Resource module begins. */
export const humanResourceTour: TutorialStep[] = [
  {
    locationPath: '/',
    element: '#kv_grid_menu_HumanResource',
    intro: 'Welcome to user tutorial for Human Resource module. Please click highlighted box to start tutorial.',
    position: 'top',
  },
  {
    locationPath: '/HumanResource',
    element: '#kv_grid_menu_Master',
    intro: 'This menu contains Master files for Human Resource module.',
    position: 'bottom',
  },
  {
    locationPath: '/HumanResource',
    element: '#kv_grid_menu_Transaction',
    intro: 'This menu contains Transaction files for Human Resource module.',
    position: 'bottom',
  },
  {
    locationPath: '/HumanResource',
    element: '#kv_grid_menu_Master',
    intro: 'Let us start from creating some Master files.',
    position: 'bottom',
  },
]
