import { Component, computed, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { getEcheance, getProchainRetrait } from '@app/core/rachat';
import { getEpargnes } from '../sources';
import { getAujourdhui, getJour } from '@app/core/utils/dates';
import { CartesChoixComponent } from '@app/shared/champs/cartes-choix.component';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { type Periodicite } from '@vek/common';
import { tagRachat } from '../tag';
import { ExistantsInconnusComponent } from './existants-inconnus.component';
import { RachatProvider } from '../rachat.provider';

const ANNEE = Array.from({ length: 12 }, (_, i) => i + 1);

/** Once, or regularly? */
@Component({
  selector: 'app-rachat-frequence',
  imports: [CartesChoixComponent, EtapeComponent, FormatPipe, ExistantsInconnusComponent, TradComponent],
  templateUrl: './frequence.component.html',
})
export class RachatFrequenceComponent {
  protected readonly provider = inject(RachatProvider);
  private readonly format = inject(FormatPipe);
  protected readonly tag = tagRachat('frequence');

  private readonly tenue = this.provider.programme.frequence();
  /** Who has come for regular withdrawals has answered already. */
  private readonly avant =
    this.provider.reponses().frequence ?? (this.provider.programme.isVoulu() ? { isProgramme: true } : undefined);
  protected readonly choisi = signal(this.avant && (this.avant.isProgramme ? 'PROGRAMME' : 'PONCTUEL'));
  protected readonly choix = [
    { valeur: 'PONCTUEL', imageLink: 'right_once_grey.svg' },
    { valeur: 'PROGRAMME', imageLink: 'right_hourglass_grey.svg' },
  ].map(({ valeur, imageLink }) => ({
    valeur,
    imageLink,
    text: `rachat#ui.page.rachat.frequence.${valeur}`,
    detail: `rachat#ui.page.rachat.frequence.${valeur}_detail`,
    valeurs: { montant: this.format.transform(this.provider.programme.limites()?.montantMin, 'amount') },
  }));
  protected readonly periodicites = this.provider.programme.periodicites;
  protected readonly periodicite = signal<Periodicite>(this.tenue?.periodicite ?? 'Mensuelle');

  private readonly positions = this.provider.programme.positions;
  protected readonly entreprises = computed(() =>
    this.positions().map(({ idEnt }) => ({ idEnt, nom: this.provider.situation.nomEmployeur()(idEnt) })),
  );
  protected readonly idEnt = signal(
    this.tenue?.idEnt ?? (this.positions().length === 1 ? this.positions()[0].idEnt : ''),
  );
  private readonly position = computed(() => this.positions().find(({ idEnt }) => idEnt === this.idEnt()));
  protected readonly epargnes = computed(() => {
    const position = this.position();
    return position ? getEpargnes(position, this.provider.situation.plans() ?? []) : [];
  });
  private readonly epargneChoisie = signal(this.tenue?.epargne ?? '');
  protected readonly epargne = computed(() =>
    this.epargnes().length === 1
      ? this.epargnes()[0]
      : this.epargnes().find((epargne) => epargne === this.epargneChoisie()),
  );

  /** The least that these savings would have to be, where they are not enough. */
  protected readonly manque = computed(() => {
    const [idEnt, epargne, periodicite] = [this.idEnt(), this.epargne(), this.periodicite()];
    const sources = epargne ? this.provider.programme.getSources({ idEnt, epargne, periodicite }) : [];
    return sources.every(({ isTropPeu }) => isTropPeu) ? sources.at(0)?.minimum : undefined;
  });

  /** A year of months, from the next one in which money can leave. */
  protected readonly mois = computed(() => {
    const { dateProchainRachat } = this.position() ?? {};
    const premier = dateProchainRachat ? getJour(dateProchainRachat) : getProchainRetrait(getAujourdhui());
    return ANNEE.map((n) => getEcheance(premier, 'Mensuelle', n));
  });
  private readonly moisChoisi = signal(this.tenue?.periodicite === 'Annuelle' ? this.tenue.premiere : '');
  protected readonly premiere = computed(() =>
    this.periodicite() === 'Mensuelle' ? this.mois()[0] : this.mois().find((mois) => mois === this.moisChoisi()),
  );

  protected readonly raison = computed(() => {
    const cle = (raison: string) => `rachat#ui.page.rachat.raison.${raison}`;
    if (!this.choisi()) return cle('frequence');
    if (this.choisi() === 'PONCTUEL') return '';
    if (!this.idEnt()) return cle('entreprise');
    if (!this.epargne()) return cle('epargne');
    if (this.manque()) return cle('trop_peu');
    return this.premiere() ? '' : cle('mois');
  });

  constructor() {
    // Opened anew, it may not be asked any more: the next page says where that is not known, and leads back here.
    if (!this.provider.programme.isOuvert()) {
      inject(Router).navigateByUrl('/rachat/saisie', { replaceUrl: true });
      return;
    }
    this.provider.flux.retenir(
      'frequence',
      this.choisi,
      this.periodicite,
      this.idEnt,
      this.epargneChoisie,
      this.moisChoisi,
    );
  }

  protected choisirEpargne = (epargne: string) => this.epargneChoisie.set(epargne);
  protected choisirMois = (mois: string) => this.moisChoisi.set(mois);

  protected next() {
    const [premiere, epargne] = [this.premiere(), this.epargne()];
    if (this.raison()) return;
    this.provider.flux.repondre({
      frequence:
        this.choisi() === 'PROGRAMME' && premiere && epargne
          ? { isProgramme: true, periodicite: this.periodicite(), premiere, idEnt: this.idEnt(), epargne }
          : { isProgramme: false },
    });
    this.provider.chemin.avancer();
  }
}
