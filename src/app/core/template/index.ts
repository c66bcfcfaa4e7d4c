export { cleanHtml } from './clean-html';
export { escapeHtml } from './evaluate';
export { TemplateService } from './template.service';
