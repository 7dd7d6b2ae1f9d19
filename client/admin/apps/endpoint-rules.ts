import { SchemaPath, validate } from '@angular/forms/signals';

import { isEndpointUrl } from '@common/apps/app-rules';

export const EXAMPLE_ENDPOINT = 'https://bots.example.com/api/bot';

export const ENDPOINT_ERRORS = {
  requireNonWs: 'Endpoint URL is required.',
  invalidUrl: `Enter an absolute URL, e.g. ${EXAMPLE_ENDPOINT}.`,
} as const;

/** Checks that an address can be called from anywhere. Whether there has to be one is another rule. */
export const absoluteHttpUrlValidator = (address: string): 'invalidUrl' | undefined =>
  address.trim() && !isEndpointUrl(address) ? 'invalidUrl' : undefined;

/** The rules for the address at which a bot is called. */
export function endpointRules(path: SchemaPath<string>, isNeeded: () => boolean = () => true): void {
  validate(path, ({ value }) => {
    const kind = value().trim() ? absoluteHttpUrlValidator(value()) : 'requireNonWs';
    return isNeeded() && kind ? { kind } : undefined;
  });
}
