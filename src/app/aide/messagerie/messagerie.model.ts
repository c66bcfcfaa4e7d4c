export type Boite = 'received' | 'sent';

/** A message between the saver and customer service. Lists leave out its content. */
export interface Message {
  activityid: string;
  /** The box that holds it, passed back as it came. */
  boite: string;
  subject?: string;
  /** "yyyy-MM-dd HH:mm:ss", as clocks show in Paris. */
  createdate: string;
  isRead: boolean;
  numattachments?: number;
  /** HTML. */
  htmlcontent?: string;
  textcontent?: string;
  fromemailaddress: string;
  toemailaddress: string;
  customAttribute?: { equipe?: string };
}

export interface PageMessages {
  list: Message[];
  paginationInfo?: { pagesize: number; count: number };
}

export interface FichierMessage {
  id: string;
  fileName: string;
}

/** A category of messages, with its subjects. */
export interface CategorieMessage {
  categoryId: number;
  category: string;
  subjects: { subject: string }[];
}

export interface NouveauMessage {
  /** The message that is answered, and its box. */
  activityId: string | null;
  smb: string | null;
  content: string;
  subject: string;
  categoryId: number | null;
}

export interface QuestionEnquete {
  codeLexivo: string;
  typeGraphique: 'YES_NO' | 'SATISFACTION_SCALE';
  choix: { valeur: string | number; codeLexivo: string }[];
}
