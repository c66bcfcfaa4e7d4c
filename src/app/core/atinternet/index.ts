export { type ClickTag, type PageTag } from './tag.model';
export { TagProvider } from './tag.provider';
export { TagService } from './tag.service';
