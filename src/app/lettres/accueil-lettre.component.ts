import { Component, computed, effect, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router, RouterLink } from '@angular/router';
import { hasLettre, isSansJours } from '@app/core/operation/lettres';
import { direLimite, getEffet, getRetenues, type Operation } from '@app/core/operation';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { EffetOrdreComponent } from '@app/shared/flux/effet/effet-ordre.component';
import { AnnoncesComponent } from '@app/shared/messages/annonces.component';
import { HelpTabsComponent } from '@app/shared/messages/help-tabs.component';
import { QuestionsFrequentesComponent } from '@app/shared/messages/questions-frequentes/questions-frequentes.component';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { DetailsOperation } from '@app/shared/operation/detail/details-operation.service';
import { LigneEtapeComponent } from '@app/shared/operation/detail/ligne-etape.component';
import { SansChoixComponent } from '@app/shared/operation/sans-choix.component';
import { TelechargementService } from '@app/shared/operation/telechargement.service';
import { RetourDirective } from '@app/shared/page/retour.directive';
import { LexivoDirective, TradComponent, TranslatePipe } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { JusquePipe } from '@app/shared/texte/jusque.pipe';
import { PriceDirective } from '@app/shared/texte/price.directive';
import { LettreProvider } from './lettre.provider';
import { AppProvider } from '@app/core/app/app.provider';

/** The first page of a letter: its amount, the deadline, and the default choice. The letter itself comes first. */
@Component({
  selector: 'app-accueil-lettre',
  imports: [
    AnnoncesComponent,
    EffetOrdreComponent,
    FormatPipe,
    LexivoDirective,
    PriceDirective,
    HelpTabsComponent,
    JusquePipe,
    LigneEtapeComponent,
    QuestionsFrequentesComponent,
    RetourDirective,
    RouterLink,
    SansChoixComponent,
    TelephoneComponent,
    TradComponent,
    TranslatePipe,
  ],
  templateUrl: './accueil-lettre.component.html',
  host: { class: 'avec-pied' },
})
export class AccueilLettreComponent {
  private readonly dialogs = inject(Dialogs);
  private readonly telechargement = inject(TelechargementService);
  protected readonly details = inject(DetailsOperation);
  protected readonly provider = inject(LettreProvider);
  protected readonly lettre = this.provider.lettre;
  private readonly query = toSignal(inject(ActivatedRoute).queryParamMap);

  /** Only the address says that the letter was read. */
  private readonly isLettreALire = computed(() => {
    const operation = this.lettre.operation();
    return !!operation && hasLettre(operation) && this.query()?.get('letterIsRead') !== 'true';
  });
  /** No plan takes what it is about, nor can that be paid out: there is nothing to choose. */
  protected readonly isSansIssue = computed(
    () =>
      this.lettre.isOuverte() &&
      this.lettre.isChiffree() &&
      !this.lettre.isOffreInconnue() &&
      !this.provider.parcours.canRepondre(),
  );
  protected readonly vue = computed(() => {
    const [operation, enjeu] = [this.lettre.operation(), this.lettre.enjeu()];
    if (!operation || !enjeu || this.isLettreALire()) return undefined;
    const etat = this.lettre.etat();
    // Of what nobody answered, the record tells more than the employer's rule, once it is there.
    const isApplique = etat === 'defaut' && getRetenues(operation).length > 0;
    return {
      operation,
      enjeu,
      etat,
      isAChoisir: this.lettre.isOuverte() && !isSansJours(operation) && !this.isSansIssue(),
      isEnregistre: isApplique || this.lettre.isRepondue(),
      // Of money that was withdrawn meanwhile there is no figure to tell.
      hasCarte: etat !== 'annule' || !!enjeu.montant || !!enjeu.jours,
    };
  });
  protected readonly limite = computed(() => direLimite(this.lettre.limite()));
  protected readonly effet = computed(() => {
    const operation = this.lettre.operation();
    // The page itself tells until when there can be another answer.
    return operation && { ...getEffet(operation, this.lettre.tenus(), this.lettre.individu()), annulable: undefined };
  });
  protected readonly avis = signal<'' | 'attente' | 'ouvert'>('');

  constructor() {
    const router = inject(Router);
    inject(AppProvider).setTc_vars({ name: `accueil_${this.lettre.page}`, chapter1: this.lettre.page, level2: 2 });
    effect(() => {
      if (this.isLettreALire()) router.navigateByUrl(this.lettre.adresse('lettre'), { replaceUrl: true });
    });
  }

  /** The second click of a double click was meant for the employer's letter. */
  protected commencer({ detail }: MouseEvent) {
    if (detail < 2) void this.provider.commencer();
  }

  /** Opens a notice, once a visit. */
  protected async ouvrirAvis({ idOpeInd }: Operation, nom: string) {
    this.avis.set('attente');
    this.avis.set((await this.telechargement.ouvrirAvis(idOpeInd, nom)) ? 'ouvert' : '');
  }

  protected async modifier(currentDetail: Operation) {
    await this.dialogs.open(
      import('@app/shared/operation/bo-modifier.component').then((m) => m.BoModifierComponent),
      { data: { currentDetail } },
    );
  }
}
