import { CdkPortalOutlet } from '@angular/cdk/portal';
import { AfterViewInit, Directive, OnDestroy, inject, input } from '@angular/core';

import { NavPortalService } from './nav-portal.service';

/** A place for the template that another component attaches under the same name. */
@Directive({
  selector: '[halvioNavPortalOutlet]',
  hostDirectives: [CdkPortalOutlet],
})
export class NavPortalOutletDirective implements AfterViewInit, OnDestroy {
  private readonly portals = inject(NavPortalService);
  private readonly outlet = inject(CdkPortalOutlet);

  readonly name = input.required<string>({ alias: 'halvioNavPortalOutlet' });

  ngAfterViewInit(): void {
    this.portals.register(this.name(), this.outlet);
  }

  ngOnDestroy(): void {
    this.portals.unregister(this.name());
  }
}
