/** The service can't start with what its environment says. The message names the variable. */
export class InvalidSetting extends Error {}
