import { Routes } from '@angular/router';

import { StandaloneCallComponent } from './standalone-call.component';

/** The pages below `calls`: each call has its own. */
export const videoRoutes: Routes = [{ path: ':callId', component: StandaloneCallComponent, title: 'Call' }];
