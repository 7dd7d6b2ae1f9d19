/** The same checks as everywhere in the service. */
export * from '../core/fields';
