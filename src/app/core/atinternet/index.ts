export * from './tag.actions';
export { type ClickTag, type PageTag, type SiteVariables, type TcVars, type UploadTag } from './tag.model';
export { TagService } from './tag.service';
export { TagState } from './tag.state';
