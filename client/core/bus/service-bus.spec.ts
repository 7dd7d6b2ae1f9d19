import { ServiceBus } from './service-bus';
import './core-bus-events';

describe('ServiceBus', () => {
  it('delivers at once, an inner event before the outer one moves on, through any instance', () => {
    const bus = new ServiceBus();
    const other = new ServiceBus();
    const heard: string[] = [];
    bus.on('BackOnline').subscribe(() => {
      heard.push('first');
      other.publish('TokenReceived', '/');
    });
    other.on('BackOnline').subscribe(() => heard.push('second'));
    bus.on('TokenReceived').subscribe((route) => heard.push(`token ${route}`));

    bus.publish('BackOnline');

    expect(heard).toEqual(['first', 'token /', 'second']);
  });

  it('goes on when a handler fails, and keeps that handler subscribed', () => {
    vi.useFakeTimers();
    const bus = new ServiceBus();
    const calls: string[] = [];
    bus.on('SocketError').subscribe(() => {
      calls.push('failing');
      throw new Error('broken handler');
    });
    bus.on('SocketError').subscribe(() => calls.push('healthy'));

    bus.publish('SocketError');
    bus.publish('SocketError');

    expect(calls).toEqual(['failing', 'healthy', 'failing', 'healthy']);
    expect(() => vi.runAllTimers()).toThrow('broken handler');
    vi.clearAllTimers();
    vi.useRealTimers();
  });
});
