import { HttpInterceptorFn } from '@angular/common/http';
import { inject } from '@angular/core';

import { LocationConfigService } from '../location/location-config.service';

/** Sends relative requests to the service. */
export const apiInterceptor: HttpInterceptorFn = (request, next) =>
  next(request.clone({ url: inject(LocationConfigService).baseApiUrl + request.url }));
