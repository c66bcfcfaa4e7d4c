import { inject, Injectable } from '@angular/core';
import { BehaviorSubject, filter, first, take } from 'rxjs';
import { type Individu } from '../individu/individu.model';
import {
  type EntrepriseTag,
  getCategorieProfilRisque,
  getIndividuCategory,
  getRoboAdvisor,
  getTypeAbondement,
} from './tagging';
import { type PageTag, type SiteVariables } from './tag.model';
import { TagService } from './tag.service';

declare global {
  interface Window {
    /** The data layer that the tag manager reads. */
    tc_vars?: object;
  }
}

/** Measures visits. Nothing is sent before the saver agrees: the work waits for the answer, and a refusal drops it. */
@Injectable({ providedIn: 'root' })
export class TagProvider {
  private readonly tags = inject(TagService);
  private readonly site$ = new BehaviorSubject<SiteVariables>({});
  private idIndividu = '';

  /** Sends a page with the edition and the language, once these are known. */
  sendPage({ customVars, ...page }: PageTag) {
    this.onceEnabled(() =>
      this.site$.pipe(first((site) => !!site['6'] && !!site['7'])).subscribe((site) => {
        const tag = { customVars: { site: { ...site, ...customVars?.site } }, ...page };
        window.tc_vars = tag;
        this.tags.pageSend(tag);
      }),
    );
  }

  /** The edition and the language with which the application started stay. */
  setEdition(tcc: string, langue: string) {
    if (!this.site$.value['6']) this.setSite({ '6': tcc.toUpperCase(), '7': langue.slice(0, 2).toUpperCase() });
  }

  setCloneur(isCloneur: boolean) {
    this.setSite({ '9': isCloneur });
  }

  setIndividu(individu: Individu) {
    this.onceEnabled(() => {
      this.idIndividu = individu.id;
      this.setSite({
        '8': individu.codeEntreprise,
        '4': getCategorieProfilRisque(individu.individuProfilDto.codeQuestionnaire),
        '2': getRoboAdvisor(individu),
      });
    });
  }

  /** The sum of the saver's savings. */
  setEpargne(total: number) {
    this.onceEnabled(() => {
      // Who agreed only after the login is not known by name yet.
      if (this.idIndividu) this.tags.identifiedVisitor(this.idIndividu, getIndividuCategory(total));
    });
  }

  setEntreprise(entreprise: EntrepriseTag) {
    this.onceEnabled(() => this.setSite({ '3': getTypeAbondement(entreprise) }));
  }

  setDispositif(codeRegroupement: string) {
    this.onceEnabled(() => this.setSite({ '1': codeRegroupement }));
  }

  private onceEnabled(run: () => void) {
    this.tags.isEnabled$.pipe(take(1), filter(Boolean)).subscribe(run);
  }

  private setSite(variables: SiteVariables) {
    this.site$.next({ ...this.site$.value, ...variables });
  }
}
