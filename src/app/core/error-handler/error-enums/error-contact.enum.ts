export enum ErrorContactEnum {
  ARTICLE_POPULAIRE_SERVICE_ERROR = 'ArticlePopulaireServiceError',
  UNREAD_COUNT_SERVICE_ERROR = 'UnreadCountServiceError',
}
