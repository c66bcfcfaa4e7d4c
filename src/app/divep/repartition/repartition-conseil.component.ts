import { Component, computed, inject, input, signal } from '@angular/core';
import { getLignesReparties, type LigneRepartie, type Proposition } from '../proposition/proposition';
import { type LigneFonds } from '@app/core/divep';
import { GraphiqueComponent, type Graphique } from '@app/shared/fonds/graphique/graphique.component';
import { InfosFondsComponent } from '@app/shared/fonds/choix-fonds/infos-fonds.component';
import { TradComponent, TranslatePipe } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { LexivoProvider } from '@vek/texts';

const VUES: { type: LigneFonds['type']; titre: string }[] = [
  { type: 'CLASSES_ACTIFS', titre: 'filtre_actif' },
  { type: 'SECTEURS', titre: 'filtre_sec_act' },
  { type: 'ZONES', titre: 'filtre_geo' },
];
const COULEURS: Record<LigneRepartie['classe'], string> = {
  Monetaires: '#00a6d5',
  Obligations: '#00d6c4',
  Actions: '#0c1c49',
  unknown: '#6d82a4',
};
const PERIODES = [
  { periode: 'avant', titre: 'actuelle' },
  { periode: 'apres', titre: 'sugg' },
] as const;

/** Where the money is, and where it should be: by what it is placed in, and by fund. */
@Component({
  selector: 'app-repartition-conseil',
  imports: [FormatPipe, GraphiqueComponent, InfosFondsComponent, TradComponent, TranslatePipe],
  templateUrl: './repartition-conseil.component.html',
  styleUrl: './repartition-conseil.component.css',
  host: { class: 'cartes' },
})
export class RepartitionConseilComponent {
  private readonly lexivo = inject(LexivoProvider);
  private readonly format = inject(FormatPipe);
  readonly proposition = input.required<Proposition>();

  protected readonly vues = VUES;
  protected readonly periodes = PERIODES;
  protected readonly couleurs = COULEURS;
  protected readonly vue = signal<LigneFonds['type']>('CLASSES_ACTIFS');
  protected readonly lignes = computed(() => this.getLignes(this.vue()));
  protected readonly classes = computed(() => this.getLignes('CLASSES_ACTIFS'));
  protected readonly anneaux = computed(() =>
    PERIODES.map((periode) => ({ ...periode, graphique: this.getAnneau(periode) })),
  );

  private getLignes(type: LigneFonds['type']) {
    const { placements, details } = this.proposition();
    return getLignesReparties(type, placements, details);
  }

  private getAnneau({ periode, titre }: (typeof PERIODES)[number]): Graphique {
    const lignes = this.classes().filter((ligne) => ligne[periode]);
    const texte = (fin: string) => this.lexivo.translateText(`divep#ui.page.divep.repartition.${fin}`);
    return {
      table: {
        titres: [texte('filtre_actif'), texte(titre)],
        lignes: lignes.map((ligne) => [
          texte(ligne.classe.toLowerCase()),
          this.format.transform(ligne[periode], 'taux') ?? '',
        ]),
      },
      config: {
        type: 'doughnut',
        data: {
          datasets: [
            {
              data: lignes.map((ligne) => ligne[periode]),
              backgroundColor: lignes.map(({ classe }) => COULEURS[classe]),
              borderWidth: 3,
            },
          ],
        },
        options: { cutout: '72%', events: [] },
      },
    };
  }
}
