import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { expect, it, vi } from 'vitest';

import { QueryOrders } from './query-orders';

@Component({ template: '' })
class PageComponent {}

it('gives out an order once, even while another navigation keeps it in the address', async () => {
  TestBed.configureTestingModule({ providers: [provideRouter([{ path: '**', component: PageComponent }])] });
  const [router, orders] = [TestBed.inject(Router), TestBed.inject(QueryOrders)];
  await router.navigateByUrl('/?callRoom=a&theme=dark');
  expect(orders.params()).toEqual({ callRoom: 'a', theme: 'dark' });

  orders.take('callRoom');
  await router.navigate(['chat'], { queryParamsHandling: 'preserve' });
  expect([router.url, orders.params()]).toEqual(['/chat?callRoom=a&theme=dark', { theme: 'dark' }]);
  await vi.waitFor(() => expect(router.url).toBe('/chat?theme=dark'));
  expect(orders.params()).toEqual({ theme: 'dark' });

  for (const order of [{ callRoom: 'a' }, { callRoom: 'a' }]) {
    await router.navigate(['chat'], { queryParams: order });
    expect(orders.params()).toEqual(order);
    orders.take('callRoom');
    await vi.waitFor(() => expect(router.url).toBe('/chat'));
    expect(orders.params()).toEqual({});
  }
});

it('gives out the same order again when it comes back, for instance after a switch of orgs', async () => {
  TestBed.configureTestingModule({ providers: [provideRouter([{ path: '**', component: PageComponent }])] });
  const [router, orders] = [TestBed.inject(Router), TestBed.inject(QueryOrders)];
  await router.navigateByUrl('/?callRoom=a');
  orders.take('callRoom');
  await vi.waitFor(() => expect(router.url).toBe('/'));
  TestBed.tick();
  await router.navigateByUrl('/?callRoom=a');
  expect(orders.params()).toEqual({ callRoom: 'a' });
});
