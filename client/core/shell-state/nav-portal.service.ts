import { CdkPortalOutlet, TemplatePortal } from '@angular/cdk/portal';
import { Service } from '@angular/core';

/**
 * Lets a component render its template at a named place of another component. Either of them may be created
 * first.
 */
@Service()
export class NavPortalService {
  private readonly outlets = new Map<string, CdkPortalOutlet>();
  private readonly portals = new Map<string, TemplatePortal>();

  register(name: string, outlet: CdkPortalOutlet): void {
    this.outlets.set(name, outlet);
    const portal = this.portals.get(name);
    if (portal) {
      show(outlet, portal);
    }
  }

  /** Removes a place. Its template is kept and shows again in the next place of that name. */
  unregister(name: string): void {
    this.outlets.get(name)?.detach();
    this.outlets.delete(name);
  }

  /** Returns false if the place isn't there yet; the template shows as soon as it is. */
  attachTemplate(name: string, portal: TemplatePortal): boolean {
    this.portals.set(name, portal);
    const outlet = this.outlets.get(name);
    if (outlet) {
      show(outlet, portal);
    }
    return outlet !== undefined;
  }

  detach(name: string): void {
    this.outlets.get(name)?.detach();
    this.portals.delete(name);
  }
}

function show(outlet: CdkPortalOutlet, portal: TemplatePortal): void {
  outlet.detach();
  // A portal can be attached to only one place at a time.
  if (portal.isAttached) {
    portal.detach();
  }
  outlet.attach(portal);
}
