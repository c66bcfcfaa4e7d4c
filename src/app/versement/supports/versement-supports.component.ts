import { Component, computed, inject, linkedSignal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';
import { getTotal, type Repartition, RIEN_REPARTI } from '@app/core/utils/repartition';
import { getParts, repartirCommeAvoirs } from '@app/core/versement';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { ChoixFondsComponent } from '@app/shared/fonds/choix-fonds/choix-fonds.component';
import { QuestionsFrequentesComponent } from '@app/shared/messages/questions-frequentes/questions-frequentes.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { NOTICES } from '../versement.provider';
import { AjoutEntrepriseComponent } from './ajout-entreprise.component';
import { VersementProvider } from '../versement.provider';

/** The fourth step, once for each plan that leaves a choice: into which funds? */
@Component({
  selector: 'app-versement-supports',
  imports: [
    AjoutEntrepriseComponent,
    ChoixFondsComponent,
    EtapeComponent,
    FormatPipe,
    QuestionsFrequentesComponent,
    TradComponent,
  ],
  template: `@if (choisi(); as choisi) {
    <app-etape
      [numero]="place().numero"
      [total]="place().total"
      titre="versement#ui.page.versement.supports.question"
      [retour]="place().retour"
      [tag]="{ name: 'choix_supports', chapter1: 'versement', level2: 2 }"
      [raison]="choix.raison()"
      (suivant)="next()"
    >
      <p sousTitre class="doux">
        <trad
          key="versement#ui.page.versement.supports.explication"
          [interpolation]="{ montant: choisi.montant | format: 'amount', plan: choisi.plan.libelleDispositifMetier }"
        />
      </p>
      @if (offersAvoirs()) {
        <button type="button" class="bouton bouton--clair avoirs" (click)="repartirCommeAvoirs()">
          <trad key="versement#ui.page.versement.supports.comme_avoirs" />
        </button>
      }
      <app-choix-fonds
        #choix
        [total]="choisi.montant"
        [fonds]="supports().fonds"
        [pilote]="supports().pilote"
        [categorie]="notices"
        [avertis]="provider.flux.avertis()"
        (averti)="provider.flux.avertir($event)"
        [(repartition)]="repartition"
      />
      @if (isAbonde) {
        <app-ajout-entreprise [parts]="parts()" />
      }
      <app-questions-frequentes type="ZARV_VV_REPART" />
    </app-etape>
  }`,
  styles: `
    .avoirs {
      justify-self: start;
    }
  `,
})
export class VersementSupportsComponent {
  private readonly router = inject(Router);
  protected readonly provider = inject(VersementProvider);
  private readonly params = toSignal(inject(ActivatedRoute).paramMap);
  protected readonly notices = NOTICES;

  protected readonly choisi = computed(() =>
    this.provider.choisis().find(({ code }) => code === this.params()?.get('code')),
  );
  protected readonly place = computed(() =>
    this.provider.getPlace(`/versement/versement-support/${this.choisi()?.code}`),
  );
  protected readonly supports = computed(() => {
    const choisi = this.choisi();
    return choisi ? this.provider.getSupports(choisi) : { fonds: [] };
  });
  protected readonly repartition = linkedSignal<Repartition>(
    () => this.provider.reponses().supports?.[this.choisi()?.code ?? ''] ?? RIEN_REPARTI,
  );

  /** A split like that of the money already there needs some. */
  protected readonly offersAvoirs = computed(() => {
    const { fonds, pilote } = this.supports();
    return !pilote && fonds.length > 1 && fonds.some(({ mtBrut }) => mtBrut);
  });
  protected repartirCommeAvoirs() {
    const avertis = this.provider.flux.avertis();
    const fonds = this.supports().fonds.filter((f) => avertis.includes(f.idFonds) || !this.provider.aUneNotice(f));
    const { unite } = this.repartition();
    const total = getTotal(this.choisi()?.montant, { unite }) ?? 0;
    this.repartition.set({ unite, lignes: repartirCommeAvoirs(total, fonds) });
  }

  /** The employer adds to payments that are made once. */
  private readonly rythme = this.provider.reponses().rythme;
  protected readonly isAbonde =
    this.rythme?.frequence === 'unique' && this.provider.offre.annonceAbondement(this.rythme.idEntreprise);
  /** All plans count: what one of them earns, the others can't. */
  protected readonly parts = computed(() =>
    this.provider
      .choisis()
      .flatMap((autre) =>
        autre.code === this.choisi()?.code ? getParts(autre, this.supports().fonds, this.repartition()) : autre.parts,
      ),
  );

  protected next() {
    const code = this.choisi()?.code;
    if (!code) return;
    this.provider.flux.repondre({ supports: { ...this.provider.reponses().supports, [code]: this.repartition() } });
    this.router.navigateByUrl(this.place().suivante);
  }
}
