export { LoadingSpinnerComponent } from './lib/loading-spinner.component';
