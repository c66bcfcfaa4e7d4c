import { Component, computed, inject } from '@angular/core';
import { type CodeInvestissement, type CodeTypeArbitrage } from '@app/core/arbitrage-per';
import { CartesChoixComponent } from '@app/shared/champs/cartes-choix.component';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { GrapheGrilleComponent } from '@app/shared/fonds/grille-pilote/graphe-grille.component';
import { ProfilRisquePipe } from '@app/shared/fonds/profil-risque.pipe';
import { AttenteComponent } from '@app/shared/page/attente.component';
import { TradComponent } from '@app/shared/texte';
import { ArbitragePerProvider, isGestionComplete } from '../arbitrage-per.provider';

const ICONES: Partial<Record<string, string>> = {
  LS: 'clipboard-list-check.svg',
  GE: 'euro-sign.svg',
  DR: 'cogs.svg',
};

/** The second step, after the choice of the compartment: how is it managed from now on? */
@Component({
  selector: 'app-pel-mode-gestion',
  imports: [AttenteComponent, CartesChoixComponent, EtapeComponent, GrapheGrilleComponent, TradComponent],
  templateUrl: './pel-mode-gestion.component.html',
})
export class PelModeGestionComponent {
  protected readonly provider = inject(ArbitragePerProvider);
  private readonly nomsProfils = inject(ProfilRisquePipe);
  protected readonly tag = { name: 'mode_gestion', chapter1: 'modifier_mes_placements', level2: 2 };

  protected readonly modes = computed(() => (this.provider.gestions.hasValue() ? this.provider.gestions.value() : []));
  protected readonly choixModes = computed(() =>
    this.modes().map(({ codeInvestissement, libelleInvestissement }) => ({
      valeur: codeInvestissement,
      text: libelleInvestissement,
      detail: `arbitrage#ui.page.arbitrage.pel.mode.${codeInvestissement}`,
      imageLink: ICONES[codeInvestissement],
    })),
  );
  protected readonly gestion = computed(() => this.provider.reponses().gestion);
  private readonly mode = computed(() =>
    this.modes().find(({ codeInvestissement }) => codeInvestissement === this.gestion()?.codeInvestissement),
  );
  protected readonly types = computed(() =>
    (this.mode()?.listeTypeArbitragePossible?.typeArbitragePossibles ?? []).map((type) => ({
      valeur: type.codeTypeArbitrage,
      text: type.libelleTypeArbitrage,
      detail: `arbitrage#ui.page.arbitrage.pel.type.${type.codeTypeArbitrage}`,
    })),
  );
  protected readonly profils = computed(() =>
    (this.mode()?.listeProfilInvestissement?.profilInvestissements ?? []).map((profil) => ({
      valeur: profil.codeProfilInvestissement,
      text: this.nomsProfils.transform(profil.libelleProfilInvestissement),
    })),
  );
  protected readonly grille = computed(() =>
    this.provider.grille.hasValue() ? this.provider.grille.value().arbitrageHorizon : undefined,
  );
  protected readonly raison = computed(() => {
    if (!this.gestion()) return 'arbitrage#ui.page.arbitrage.pel.raison.mode';
    if (isGestionComplete(this.provider.reponses())) return this.provider.raisonGestion();
    return `arbitrage#ui.page.arbitrage.pel.raison.${this.types().length ? 'type' : 'profil'}`;
  });

  /** A mode that has a profile of its own asks for none. */
  protected choisirMode(valeur: string | undefined) {
    const codeInvestissement = valeur as CodeInvestissement;
    if (codeInvestissement === this.gestion()?.codeInvestissement) return;
    const mode = this.modes().find((autre) => autre.codeInvestissement === codeInvestissement);
    const codeProfilInvestissement =
      codeInvestissement === 'GE'
        ? (mode?.codeProfilInvestissement ?? this.provider.compartiment()?.codeProfilInvestissement)
        : undefined;
    this.provider.flux.repondre({ gestion: { codeInvestissement, codeProfilInvestissement } });
  }

  protected choisirType(valeur: string | undefined) {
    const codeTypeArbitrage = valeur as CodeTypeArbitrage;
    this.provider.flux.repondre({ gestion: { codeInvestissement: 'LS', codeTypeArbitrage } });
  }

  protected choisirProfil(codeProfilInvestissement: string | undefined) {
    this.provider.flux.repondre({ gestion: { codeInvestissement: 'DR', codeProfilInvestissement } });
  }

  protected next() {
    if (!this.raison()) this.provider.chemin.avancer();
  }
}
