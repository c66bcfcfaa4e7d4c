import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { SansChangementComponent } from '../sans-changement.component';
import { type NavigationBehaviorOptions, Router } from '@angular/router';
import { Presence } from '@app/core/app/presence.service';
import { FluxArbitragePer, getEmpechementCompartiment, type ReponsesArbitragePer } from '@app/core/arbitrage-per';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { AnnoncesComponent } from '@app/shared/messages/annonces.component';
import { EmpechementComponent } from '@app/shared/operation/empechement.component';
import { apresOrdre } from '@app/shared/operation/apres-ordre';
import { OrdresEnRouteComponent } from '@app/shared/operation/ordres-en-route.component';
import { CartesChoixComponent } from '@app/shared/champs/cartes-choix.component';
import { TradComponent } from '@app/shared/texte';
import { QuestionsFrequentesComponent } from '@app/shared/messages/questions-frequentes/questions-frequentes.component';
import { finalize } from 'rxjs';
import { ArbitrageProvider } from '../arbitrage.provider';

const getCle = ({ idContrat, codeCompartiment }: NonNullable<ReponsesArbitragePer['depart']>) =>
  `${idContrat}/${codeCompartiment}`;

/** The first step: from which plan, or inside which retirement contract? */
@Component({
  selector: 'app-arbitrage-accueil',
  imports: [
    AnnoncesComponent,
    EmpechementComponent,
    CartesChoixComponent,
    EtapeComponent,
    OrdresEnRouteComponent,
    SansChangementComponent,
    QuestionsFrequentesComponent,
    TradComponent,
  ],
  templateUrl: './arbitrage-accueil.component.html',
})
export class ArbitrageAccueilComponent {
  private readonly router = inject(Router);
  private readonly presence = inject(Presence);
  private readonly fluxPer = inject(FluxArbitragePer);
  protected readonly provider = inject(ArbitrageProvider);
  protected readonly tag = { name: 'choix_dispositifs_depart', chapter1: 'modifier_mes_placements', level2: 2 };

  protected readonly entreprise = signal('');
  protected readonly entreprises = computed(() => [
    ...new Set([
      ...this.provider.departs().map((depart) => depart.entreprise),
      ...this.compartiments().map(({ contrat }) => contrat.nomEntreprise),
    ]),
  ]);
  private readonly isMontree = (entreprise: string) => !this.entreprise() || entreprise === this.entreprise();
  protected readonly departs = computed(() =>
    this.provider.departs().filter(({ entreprise }) => this.isMontree(entreprise)),
  );
  /** Each part of a contract is managed, and switched, for itself. */
  private readonly compartiments = computed(() =>
    this.provider.contrats().contrats.flatMap(({ compartiments, ...contrat }) =>
      compartiments.map((compartiment) => {
        const empechement = getEmpechementCompartiment(compartiment);
        const depart = { idContrat: contrat.idContrat, codeCompartiment: compartiment.codeCompartiment };
        return {
          cle: getCle(depart),
          depart,
          contrat,
          // A single part is called as its contract is, as on the next pages.
          nom: [contrat.libelleContrat, ...(compartiments.length > 1 ? [compartiment.libelleCompartiment] : [])],
          empechement: empechement && `arbitrage#ui.page.arbitrage.contrats.${empechement}`,
        };
      }),
    ),
  );
  protected readonly choix = computed(() => [
    ...this.departs().map(({ cle, libelle, entreprise, montant }) => ({
      valeur: cle,
      text: libelle,
      detail: entreprise,
      montant,
    })),
    ...this.compartiments()
      .filter(({ contrat }) => this.isMontree(contrat.nomEntreprise))
      .map(({ cle, contrat, nom, empechement }) => ({
        valeur: cle,
        text: [...new Set(nom)].join(', '),
        detail: `${contrat.nomEntreprise}, ${contrat.numeroContrat}`,
        blockProfilKey: empechement || undefined,
      })),
  ]);
  /** Becomes the answer once the funds of that plan are there: the next page can be opened before. */
  protected readonly cle = linkedSignal(
    computed(() => {
      const { depart } = this.fluxPer.reponses();
      const contrat = depart && this.compartiments().find(({ cle }) => cle === getCle(depart));
      return this.provider.reponses().depart ?? (contrat?.empechement ? undefined : contrat?.cle);
    }),
  );
  /** A choice that the filter hides is none. */
  protected readonly isChoisi = computed(() => this.choix().some(({ valeur }) => valeur === this.cle()));
  /** The plans that take money from the chosen one. */
  protected readonly vers = computed(() => {
    const depart = this.departs().find(({ cle }) => cle === this.cle());
    const cibles = (depart?.dispositifs ?? []).flatMap(({ idDispositif, pilote, fonds }) =>
      (pilote ? fonds.slice(0, 1) : fonds).flatMap(({ id }) =>
        this.provider.getCibles({ idDispositif, idFonds: pilote ? undefined : id }),
      ),
    );
    const noms = cibles.flatMap(({ libelle, entreprise, fonds }) =>
      fonds.map(({ groupe = libelle }) => `${groupe} (${entreprise})`),
    );
    return [...new Set(noms)];
  });
  /** The question is passed: the page shows nothing of it. */
  protected readonly isPassee = signal(false);
  protected readonly pending = signal(false);
  protected readonly failed = signal(false);

  constructor() {
    this.fluxPer.ouvrir();
    apresOrdre(this.provider.actualiser);
    if (this.provider.isDepartConnu()) {
      this.cle.set(this.choix()[0].valeur);
      this.isPassee.set(true);
      this.partir({ replaceUrl: true });
    }
  }

  protected next() {
    if (!this.isChoisi() || this.pending()) return;
    const compartiment = this.compartiments().find(({ cle }) => cle === this.cle());
    if (compartiment) {
      this.provider.flux.recommencer();
      this.fluxPer.repondre({ depart: compartiment.depart });
      this.router.navigateByUrl('/arbitrage/pel-mode-gestion');
      return;
    }
    this.partir();
  }

  private async partir(extras?: NavigationBehaviorOptions) {
    const depart = this.provider.departs().find(({ cle }) => cle === this.cle())!;
    this.pending.set(true);
    this.failed.set(false);
    try {
      await this.presence.attendre(this.provider.loadAvoirs(depart));
      this.fluxPer.abandonner();
      this.provider.flux.repondre({ depart: depart.cle });
      await this.router.navigateByUrl('/arbitrage/choix-source', extras);
    } catch {
      this.failed.set(true);
    } finally {
      this.pending.set(false);
    }
  }

  protected reload() {
    this.pending.set(true);
    this.provider
      .loadContrats()
      .pipe(finalize(() => this.pending.set(false)))
      .subscribe();
  }
}
