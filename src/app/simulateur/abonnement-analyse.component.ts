import { Component, computed, inject, signal, type TemplateRef, viewChild } from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import { TemplateService } from '@app/core/template';
import { SecurisationService } from '@app/shared/flux/securisation/securisation.service';
import { CompteBancaireComponent } from '@app/shared/identite/iban/compte-bancaire.component';
import { isMandatSigne } from '@app/shared/identite/mandat/mandat-signe';
import { TelephoneComponent } from '@app/shared/messages/telephone.component';
import { ChargeComponent } from '@app/shared/page/charge.component';
import { CloneurPermDirective } from '@app/shared/page/cloneur-perm.directive';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { SimulateurProvider } from './simulateur.provider';

/** The saver subscribes to the analysis: its price, the account that is debited, the terms, the proof. */
@Component({
  selector: 'app-abonnement-analyse',
  imports: [
    ChargeComponent,
    CloneurPermDirective,
    CompteBancaireComponent,
    FormatPipe,
    RouterLink,
    TelephoneComponent,
    TradComponent,
  ],
  templateUrl: './abonnement-analyse.component.html',
  host: { class: 'colonne' },
})
export class AbonnementAnalyseComponent {
  private readonly router = inject(Router);
  private readonly securisation = inject(SecurisationService);
  protected readonly simulateur = inject(SimulateurProvider);
  protected readonly conditions = inject(TemplateService).getAddress('cgv_simulateur_pdf');

  private readonly apercu = viewChild.required<TemplateRef<unknown>>('apercu');
  protected readonly compte = computed(() => this.simulateur.individu()?.ibanDto?.find(({ flux }) => flux === 'PREL'));

  protected readonly cgv = signal(false);
  protected readonly pending = signal(false);
  /** What became of the last try, as the end of a key. */
  protected readonly echec = signal<'refuse' | 'inconnu' | 'non_envoye' | undefined>(undefined);

  /** What is still missing, as the end of a key. */
  protected readonly raison = computed(() => {
    const compte = this.compte();
    if (!compte?.iban) return 'compte';
    if (!isMandatSigne(compte)) return 'mandat';
    return this.cgv() ? '' : 'cgv';
  });

  protected async souscrire() {
    if (this.raison() || this.pending()) return;
    this.pending.set(true);
    this.echec.set(undefined);
    try {
      // Another tab may have subscribed meanwhile.
      if (!(await this.simulateur.relire())) return this.echec.set('non_envoye');
      if (this.simulateur.acces() === 'payant' && !(await this.commander())) return;
      if (!this.simulateur.acces()) return;
      await this.simulateur.ouvrir('NIVEAU_2');
      this.router.navigate(['/simuler-retraite/synthese-er'], { replaceUrl: true });
    } catch {
      this.echec.set('non_envoye');
    } finally {
      this.pending.set(false);
    }
  }

  /** Whether the subscription is recorded. */
  private async commander(): Promise<boolean> {
    const issue = await this.securisation.securiser(
      'MAJ_COORD_BANCAIRE',
      (preuve) => this.simulateur.souscrire(preuve),
      this.apercu(),
    );
    if (!issue) return false;
    // A lost answer may stand behind a subscription that began.
    const isAbonne = (await this.simulateur.relire()) && this.simulateur.acces() === 'ouvert';
    if (issue.etat === 'accepte' || isAbonne) return true;
    this.echec.set(issue.etat);
    return false;
  }
}
