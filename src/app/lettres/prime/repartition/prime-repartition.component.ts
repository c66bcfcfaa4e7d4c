import { Component, computed, inject, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { getPartage } from '../prime';
import { getSomme } from '@app/core/utils/money';
import { getActionPartage, getRaisonPartage, PartageComponent } from '../../partage.component';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { PhraseOrdreComponent } from '@app/shared/flux/phrase-ordre.component';
import { PAUSE } from '@app/shared/fonds/ajout-entreprise.component';
import { InconnusComponent } from '@app/shared/messages/inconnus.component';
import { QuestionsFrequentesComponent } from '@app/shared/messages/questions-frequentes/questions-frequentes.component';
import { TradComponent } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { switchMap, timer } from 'rxjs';
import { getPhraseLettre } from '../../prevision';
import { TextesLettre } from '../../textes-lettre';
import { getAjoutPropose } from '../abondement-prime';
import { PrimeProvider } from '../prime.provider';

/** How much is paid out, how much is placed, and what each leaves. */
@Component({
  selector: 'app-prime-repartition',
  imports: [
    EtapeComponent,
    FormatPipe,
    InconnusComponent,
    PartageComponent,
    PhraseOrdreComponent,
    QuestionsFrequentesComponent,
    TradComponent,
  ],
  templateUrl: './prime-repartition.component.html',
})
export class PrimeRepartitionComponent {
  protected readonly provider = inject(PrimeProvider);
  private readonly textes = inject(TextesLettre);
  protected readonly recu = signal(this.provider.partage().recu);
  protected readonly partage = computed(() => getPartage(this.recu(), this.provider.lettre.operation() ?? {}));
  protected readonly getActionPartage = getActionPartage;
  protected readonly raison = computed(() =>
    getRaisonPartage(this.provider.montant(), this.recu(), this.provider.moindres()),
  );
  /** The saver wants more than may be paid out. */
  protected readonly isAuMinimum = computed(
    () => !!this.provider.minimum() && this.partage().investi === this.provider.minimum(),
  );

  private readonly propose = rxResource({
    params: () => {
      const { investi, recu } = this.partage();
      return this.provider.abondement.isChiffre() && recu && investi ? investi : undefined;
    },
    stream: ({ params }) => timer(PAUSE).pipe(switchMap(() => this.provider.abondement.getVersementsProposes(params))),
  });
  protected readonly perdu = computed(() => this.provider.getPerdu(this.partage().investi));
  private readonly versements = computed(() => (this.partage().recu ? this.propose : this.provider.abondement.tout));
  protected readonly ajout = computed(() => {
    const { investi } = this.partage();
    const resource = this.versements();
    const versements = investi && resource.hasValue() ? resource.value() : undefined;
    if (!versements?.length) return undefined;
    const net = getAjoutPropose(versements);
    return {
      net,
      max: Math.max(net, this.provider.abondement.maximum()),
      total: getSomme([investi, net]),
    };
  });

  /** The two parts for who listens, once all amounts below stand. What the employer adds rests on the plans, chosen later. */
  protected readonly phrase = computed(() => {
    if (this.versements().isLoading()) return undefined;
    const { recu, investi } = this.partage();
    const arrivees = [
      { type: 'compte' as const, montant: recu },
      { type: 'place' as const, montant: investi },
    ];
    return getPhraseLettre({ arrivees }, this.textes);
  });

  constructor() {
    this.provider.reponse.flux.retenir('partage', this.recu);
  }

  protected next() {
    this.provider.partager(this.recu());
    this.provider.parcours.avancer();
  }
}
