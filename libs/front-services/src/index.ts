export { API_CONFIG, type ApiConfig, path } from './lib/api-config';
export { DateResponseInterceptor } from './lib/date-response.interceptor';
export { EncodeHttpParamsInterceptor } from './lib/encode-http-params.interceptor';
export { FrontServicesModule } from './lib/front-services.module';
export { HttpCancelInterceptor } from './lib/http-cancel.interceptor';
export { HttpCancelService, runsOn } from './lib/http-cancel.service';
export { NoCacheInterceptor } from './lib/no-cache.interceptor';
export { type Logo, ResourceService } from './lib/resource.service';
export { ToastService } from './lib/toast.service';
