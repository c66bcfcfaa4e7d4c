import { Component, computed, inject, input, output } from '@angular/core';
import { type Alerte } from '@app/core/alerte';
import { type Evenement, getDocument, getDonnees, getSuivi, isFini, type Operation } from '@app/core/operation';
import { getJourPrevu, getLimite, isLimitePassee } from '@app/core/operation/lettres';
import { getAVenir } from '@app/core/utils/dates';
import { DetailsOperation } from '@app/shared/operation/detail/details-operation.service';
import { IconeComponent } from '@app/shared/page/icone.component';
import { TelechargementService } from '@app/shared/operation/telechargement.service';
import { EventSSODirective } from '@app/shared/texte/event-sso.directive';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { JusquePipe } from '@app/shared/texte/jusque.pipe';
import { LexivoProvider } from '@vek/texts';
import { getAvancement, getFormat, getIdBulletin, getIdOperation, getProgrammation, getSujet } from './evenements';

const TEXTES = 'quor-core:m_evenements';

/** Something that happened, and what the saver can do about it. */
@Component({
  selector: 'app-ligne-evenement',
  imports: [EventSSODirective, FormatPipe, IconeComponent, JusquePipe, TradComponent],
  templateUrl: './ligne-evenement.component.html',
  styleUrl: './ligne-evenement.component.css',
})
export class LigneEvenementComponent {
  private readonly format = inject(FormatPipe);
  private readonly lexivo = inject(LexivoProvider);
  protected readonly details = inject(DetailsOperation);
  protected readonly telechargement = inject(TelechargementService);

  readonly evenement = input.required<Evenement>();
  /** The form that can still be answered anew. */
  readonly bulletin = input<Operation>();
  /** A partner's offer that waits for an answer. */
  readonly offre = input<Alerte>();
  /** A saver with retirement contracts alone has no operations to open. */
  readonly isMono83 = input(false);
  readonly modifier = output<Operation>();
  readonly programmation = output<{ id: string; type: string }>();

  protected readonly idOperation = computed(() => (this.isMono83() ? undefined : getIdOperation(this.evenement())));
  protected readonly programmee = computed(() => getProgrammation(this.evenement()));
  protected readonly document = computed(() => getDocument(this.evenement()));
  protected readonly valeurs = computed(() =>
    Object.fromEntries(
      Object.entries(getDonnees(this.evenement())).map(([nom, valeur]) => {
        const type = getFormat(nom);
        return [nom, type ? this.format.transform(valeur, type) : valeur];
      }),
    ),
  );
  /** Nothing where the text names what the event does not tell. */
  protected readonly texte = computed(() => {
    this.lexivo.langue();
    const cle = `evenements.${this.evenement().codeProduit}.content`;
    const noms = [...String(this.lexivo.loadKey(TEXTES, cle)).matchAll(/{{(\w+)}}/g)];
    return noms.every(([, nom]) => (this.valeurs()[nom] ?? '') !== '') ? `${TEXTES}#${cle}` : '';
  });
  protected readonly secours = computed(
    () =>
      `journal#ui.page.journal.evenement.${this.document() ? 'document' : this.idOperation() ? 'operation' : 'autre'}`,
  );
  protected readonly reponse = computed(() => {
    const bulletin = getIdBulletin(this.evenement()) && this.bulletin();
    if (!bulletin || isLimitePassee(bulletin)) return undefined;
    const suivi = getSuivi(bulletin, { isInconnu: true });
    if (isFini(suivi)) return undefined;
    const { codeAlerteActive, creDate } = this.evenement();
    const isPrime = codeAlerteActive === 'BO-A-MODIFIER';
    const fin = getAVenir(getJourPrevu(bulletin));
    return {
      bulletin,
      suivi,
      sujet: getSujet(bulletin),
      isPrime,
      fin,
      avancement: isPrime ? getAvancement(creDate, fin, Date.now()) : undefined,
      limite: getLimite(bulletin),
    };
  });
}
