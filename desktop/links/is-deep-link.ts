import { environment } from '../host/environment';

/** Whether an argument of a command line is a link that opens the app. */
export const isDeepLink = (argument: string): boolean => argument.startsWith(`${environment.appProtocol}://`);
