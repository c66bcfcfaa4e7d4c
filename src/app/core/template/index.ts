export { cleanHtml } from './clean-html';
export { TemplateService } from './template.service';
