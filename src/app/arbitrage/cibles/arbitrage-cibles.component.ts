import { Component, computed, inject, linkedSignal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';
import { getEmpechement, getEuros, type Repartition } from '@app/core/utils/repartition';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { RepartitionComponent } from '@app/shared/flux/repartition/repartition.component';
import { ARBITRAGE_PROVIDER, ETAPES } from '../arbitrage.provider';

/** The fourth step, once for each plan that takes money: into which funds? */
@Component({
  selector: 'app-arbitrage-cibles',
  imports: [EtapeComponent, FormatPipe, RepartitionComponent, TradComponent],
  template: `@if (cible(); as cible) {
    <app-etape
      [numero]="4"
      [total]="total"
      titre="arbitrage#ui.page.arbitrage.cibles.question"
      [retour]="retour()"
      [tag]="tag"
      [raison]="raison()"
      (suivant)="next()"
    >
      <p sousTitre class="doux">
        <trad
          key="arbitrage#ui.page.arbitrage.cibles.explication"
          [interpolation]="{ montant: montant() | format: 'amount', plan: cible.libelle, entreprise: cible.entreprise }"
        />
      </p>
      <app-repartition
        [total]="montant()"
        [lignes]="lignes()"
        [offersPourcentage]="lignes().length > 1"
        [(repartition)]="repartition"
        [offersFiche]="!estPilote()"
        (approche)="avertir($event)"
        (fiche)="openFond($event)"
      />
      <button type="button" class="bouton bouton--lien" (click)="openInfosDeblocageModal()">
        <trad key="arbitrage#ui.page.arbitrage.cibles.deblocage" />
      </button>
    </app-etape>
  }`,
})
export class ArbitrageCiblesComponent {
  private readonly router = inject(Router);
  private readonly provider = inject(ARBITRAGE_PROVIDER);
  private readonly dialogs = inject(Dialogs);
  private readonly params = toSignal(inject(ActivatedRoute).paramMap);
  protected readonly total = ETAPES;
  protected readonly tag = { name: 'choix_fonds_destination', chapter1: 'modifier_mes_placements', level2: 2 };

  private readonly codes = computed(() => this.provider.ciblesActives().map(({ code }) => code));
  private readonly place = computed(() => this.codes().indexOf(this.params()?.get('code') ?? ''));
  protected readonly cible = computed(() => this.provider.ciblesActives().at(Math.max(0, this.place())));
  protected readonly retour = computed(() =>
    this.place() > 0 ? `/arbitrage/choix-cible/${this.codes()[this.place() - 1]}` : '/arbitrage/choix-dispositif',
  );
  protected readonly montant = computed(() => this.provider.reponses().dispositifs?.[this.cible()?.code ?? ''] ?? 0);
  protected readonly lignes = computed(() => {
    const cible = this.cible();
    return cible ? this.provider.lignesCible(cible) : [];
  });
  /** What was typed here before; all goes to a line that stands alone. */
  protected readonly repartition = linkedSignal<Repartition>(() => {
    const stored = this.provider.reponses().cibles?.[this.cible()?.code ?? ''];
    const [seule, ...autres] = this.lignes();
    return stored ?? { unite: 'euros', lignes: seule && !autres.length ? { [seule.cle]: this.montant() } : {} };
  });
  protected readonly raison = computed(() => {
    const empechement = getEmpechement(this.montant(), this.repartition(), this.lignes());
    return empechement && `arbitrage#ui.page.arbitrage.raison.${empechement}`;
  });

  protected readonly estPilote = computed(() => !!this.cible()?.dispositifs.every(({ pilote }) => pilote));

  protected openFond(cle: string) {
    const ligne = this.lignes().find((autre) => autre.cle === cle);
    if (ligne) this.provider.openFond(ligne.idDispositif, ligne.idFonds);
  }

  protected async openInfosDeblocageModal() {
    const { typeDeDispositif, libelleDispositifMetier } = this.cible()!.dispositifs[0];
    const { ModalInfosDeblocageComponent } =
      await import('@app/shared/fonds/deblocage/modal-infos-deblocage.component');
    const data = { typeDispositif: typeDeDispositif, libelleDispositifMetier };
    this.dialogs.open(ModalInfosDeblocageComponent, { data });
  }

  /** A fund whose notice is refused takes nothing. */
  protected async avertir(cle: string): Promise<boolean> {
    const ligne = this.lignes().find((autre) => autre.cle === cle);
    if (!ligne || (await this.provider.accepter({ idFonds: ligne.idFonds, libelleFonds: ligne.libelle }))) return true;
    this.repartition.update(({ unite, lignes }) => ({ unite, lignes: { ...lignes, [cle]: 0 } }));
    return false;
  }

  protected async next() {
    const code = this.cible()?.code;
    if (!code || this.raison()) return;
    for (const cle of Object.keys(getEuros(this.montant(), this.repartition()))) {
      if (!(await this.avertir(cle))) return;
    }
    this.provider.flux.repondre({ cibles: { ...this.provider.reponses().cibles, [code]: this.repartition() } });
    const suivant = this.codes()[this.codes().indexOf(code) + 1];
    this.router.navigate(suivant ? ['/arbitrage/choix-cible', suivant] : ['/arbitrage/recapitulatif']);
  }
}
