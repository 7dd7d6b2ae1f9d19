/**
 * Each animation's names and states, as `vyn-rive` takes them. A light and dark pair is one drawing in the
 * theme's colours: where it is shown, either name will do.
 */
export const RiveAnimations = {
  checkMark: {
    fileName: 'checkmark-vyn',
    artboardName: 'Checkmark Artboard',
    stateMachineName: 'Check-State-Machine',
    inputName: 'State',
    states: { Unchecked: 0, Checked: 1, InitialChecked: 2 },
  },
  confetti: {
    fileName: 'confetti-vyn',
    artboardName: 'request-artboard',
    stateMachineName: 'State Machine 1',
    inputName: 'isActive',
    states: { Initial: 0, Active: 1 },
  },
  zibWalkingLight: {
    fileName: 'zib-walk-light-vyn',
    artboardName: 'zib-walk-light',
    stateMachineName: 'Zib Light SM',
    inputName: 'isActive',
    states: { NoWalk: 0, Walk: 1 },
  },
  zibWalkingDark: {
    fileName: 'zib-walk-dark-vyn',
    artboardName: 'zib-walk-dark',
    stateMachineName: 'Zib Dark SM',
    inputName: 'isActive',
    states: { NoWalk: 0, Walk: 1 },
  },
  halvioCustomizationLight: {
    fileName: 'halvio-customization-light',
    artboardName: 'halvio-light',
    stateMachineName: 'sm-halvio-light',
    inputName: 'isActive',
    states: { stop: 0, start: 1 },
  },
  halvioCustomizationDark: {
    fileName: 'halvio-customization-dark',
    artboardName: 'halvio-dark',
    stateMachineName: 'sm-halvio-dark',
    inputName: 'isActive',
    states: { stop: 0, start: 1 },
  },
  welcome: {
    fileName: 'welcome-people',
    artboardName: 'welcome-people',
    stateMachineName: 'sm-welcome',
    inputName: 'isActive',
    states: { Initial: 0, Active: 1 },
  },
  connectedHalvioLight: {
    fileName: 'connected-spaces-light',
    artboardName: 'confetti-light',
    stateMachineName: 'sm-confetti-light',
    inputName: 'isActive',
    states: { Initial: 0, Active: 1 },
  },
  connectedHalvioDark: {
    fileName: 'connected-spaces-dark',
    artboardName: 'confetti-dark',
    stateMachineName: 'sm-confetti-dark',
    inputName: 'isActive',
    states: { Initial: 0, Active: 1 },
  },
  messaging: {
    fileName: 'messaging',
    artboardName: 'messaging',
    stateMachineName: 'sm-messaging',
    inputName: 'isActive',
    states: { Initial: 0, Active: 1 },
  },
  downloadHalvio: {
    fileName: 'download-halvio',
    artboardName: 'downloads',
    stateMachineName: 'sm-downloads',
    inputName: 'isActive',
    states: { Initial: 0, Active: 1 },
  },
  typingDark: {
    fileName: 'typing-dark',
    artboardName: 'typing-dark',
    stateMachineName: 'sm-typing-dark',
    inputName: 'isActive',
    states: { Initial: 0, Active: 1 },
  },
  typingLight: {
    fileName: 'typing-light',
    artboardName: 'typing-light',
    stateMachineName: 'sm-typing-light',
    inputName: 'isActive',
    states: { Initial: 0, Active: 1 },
  },
} as const;
