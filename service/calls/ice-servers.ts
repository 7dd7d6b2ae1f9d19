import type { IceServer } from '@common/calls/call-relay';

import { isObject, isText } from '../core/fields';
import { InvalidSetting } from '../core/invalid-setting';

/** What browsers accept. With anything else they open no connection, and the call stays silent. */
const STUN_ADDRESS = /^stuns?:[^\s/?]+$/i;
const TURN_ADDRESS = /^turns?:[^\s/?]+(\?transport=(udp|tcp))?$/i;

/** Reads the STUN and TURN servers for calls: a list as JSON. */
export function readIceServers(setting = ''): readonly IceServer[] {
  const servers = setting ? parsed(setting) : [];
  if (!Array.isArray(servers) || !servers.every(isIceServer)) {
    // Without the setting itself, which may hold a password.
    throw new InvalidSetting(
      `HALVIO_ICE_SERVERS is no list of servers, such as [{"urls":"stun:stun.example"}]. TURN servers need a "username" and a "credential", too.`,
    );
  }
  return servers;
}

function parsed(json: string): unknown {
  try {
    return JSON.parse(json);
  } catch {
    return undefined;
  }
}

function isIceServer(value: unknown): value is IceServer {
  if (!isObject(value)) {
    return false;
  }
  const { urls, username, credential } = value;
  const mayBeTurn = [username, credential].every((text) => isText(text) && text !== '');
  const addresses: readonly unknown[] = Array.isArray(urls) ? urls : [urls];
  return (
    addresses.length > 0 &&
    addresses.every(
      (address) =>
        isText(address) && (STUN_ADDRESS.test(address) || (mayBeTurn && TURN_ADDRESS.test(address))),
    )
  );
}
