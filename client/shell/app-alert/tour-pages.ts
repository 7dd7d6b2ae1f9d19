/*
 * Builds the pages of the newcomers' tour in the order in which they are shown, each with its
 * texts, its drawing and the state that the drawing plays. Pages that depend on the setting stand
 * in the list as `false` when they don't apply and are filtered out at the end, so three to five
 * pages remain. Nothing is kept between calls, so a caller can simply ask again when the setting
 * changes.
 */
import { RiveAnimations } from '@client/ui-kit/animations/rive-animations';

/**
 * Also the key by which the slides are tracked, so a name may occur only once in the list.
 * 'Welcome' gets an icon and no frame in the template.
 */
export type ViewMode = 'Welcome' | 'Customize' | 'Connect' | 'Channels' | 'Download';

export interface TourPage {
  readonly name: ViewMode;
  readonly heading: string;
  readonly text: string;
  readonly animation: (typeof RiveAnimations)[keyof typeof RiveAnimations];
  /**
   * Taken from the `states` of the page's own animation; change both together.
   */
  readonly state: number;
  readonly width: number;
}

/** The pages that are worth showing here. */
export function tourPages(setting: {
  readonly isDark: boolean;
  readonly hasConnections: boolean;
  readonly isDesktop: boolean;
}): readonly TourPage[] {
  const { welcome, messaging, downloadHalvio } = RiveAnimations;
  const customization = setting.isDark
    ? RiveAnimations.halvioCustomizationDark
    : RiveAnimations.halvioCustomizationLight;
  const connected = setting.isDark ? RiveAnimations.connectedHalvioDark : RiveAnimations.connectedHalvioLight;
  const pages: readonly (TourPage | false)[] = [
    {
      name: 'Welcome',
      heading: 'Welcome to Halvio',
      text: 'Healthcare teams communicate and collaborate better with Halvio.',
      animation: welcome,
      state: welcome.states.Active,
      width: 406,
    },
    {
      name: 'Customize',
      heading: 'Make Halvio your own',
      text: 'Create tailored spaces for your organization and connect with external partners, using channels to keep communication focused.',
      animation: customization,
      state: customization.states.start,
      width: 406,
    },
    setting.hasConnections && {
      name: 'Connect',
      heading: 'Connect with other organizations',
      text: 'Easily collaborate with external partners, like providers or consultants, while maintaining secure and organized communication.',
      animation: connected,
      state: connected.states.Active,
      width: 406,
    },
    {
      name: 'Channels',
      heading: 'Channels, Replies, & Threads',
      text: 'Channels, Replies, & Threads keep communication focused. Replies allow you to respond directly to messages, while Threads allow for organized side discussions.',
      animation: messaging,
      state: messaging.states.Active,
      width: 408,
    },
    !setting.isDesktop && {
      name: 'Download',
      heading: 'Keep the conversation moving',
      text: 'Message your team from anywhere. Download the Halvio desktop app and mobile app.',
      animation: downloadHalvio,
      state: downloadHalvio.states.Active,
      width: 406,
    },
  ];
  // In a browser with connections all five pages remain; on the desktop without them, 'Welcome',
  // 'Customize' and 'Channels'. The comparison also narrows the type, so no cast is needed.
  return pages.filter((page) => page !== false);
}
