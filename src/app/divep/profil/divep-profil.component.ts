import { Component, computed, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { CartesChoixComponent, type Choix } from '@app/shared/champs/cartes-choix.component';
import { EtapeComponent } from '@app/shared/flux/etape.component';
import { CloneurPermDirective } from '@app/shared/page/cloneur-perm.directive';
import { getImageProfil, getTexteProfil } from '@app/shared/questionnaire/profil-risque.component';
import { QuestionnaireProvider } from '@app/shared/questionnaire/questionnaire.provider';
import { TradComponent, TranslatePipe } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';
import { getTag } from '../tag';
import { AppProvider } from '@app/core/app/app.provider';
import { DivepProvider } from '../divep.provider';

/** How much risk? Never more than the saver's own profile allows. */
@Component({
  selector: 'app-divep-profil',
  imports: [CartesChoixComponent, CloneurPermDirective, EtapeComponent, FormatPipe, TradComponent, TranslatePipe],
  templateUrl: './divep-profil.component.html',
})
export class DivepProfilComponent {
  private readonly router = inject(Router);
  private readonly app = inject(AppProvider);
  private readonly questionnaire = inject(QuestionnaireProvider);
  protected readonly provider = inject(DivepProvider);
  protected readonly tag = getTag(
    'profil_de_risque',
    this.provider.carte()?.codeRegroupement,
    this.provider.projet()?.nom,
  );

  /** The saver's own, as the adviser knows it. */
  protected readonly actuel = computed(() => {
    const enregistre = this.provider.profilEnregistre();
    const profil = this.provider.profils().find(({ code }) => code === enregistre?.code);
    return profil && { code: profil.code, titre: `${getTexteProfil(profil.code)}.titre`, date: enregistre?.date };
  });
  /** Under a profile that has to be worked out anew nobody goes on. */
  protected readonly avecChoix = computed(() => !!this.actuel() && !this.provider.isExpire());
  protected readonly choix = computed(() =>
    this.provider.profils().map(({ code, isTropRisque }): Choix => ({
      valeur: code,
      text: `${getTexteProfil(code)}.titre`,
      detail: `${getTexteProfil(code)}.texte`,
      imageLink: getImageProfil(code),
      blockProfilKey: isTropRisque ? 'divep#ui.page.divep.profil.interdit' : undefined,
    })),
  );
  protected readonly pending = signal(false);
  protected readonly echec = signal(false);

  constructor() {
    const { profil } = this.provider.reponses();
    // The saver's own comes first. One that is no longer allowed is gone, and another has to be chosen.
    if (profil === undefined) this.provider.choisirProfil(this.actuel()?.code ?? '');
    else if (!this.provider.profil()) this.provider.choisirProfil('');
  }

  protected async commencer() {
    this.pending.set(true);
    this.echec.set(false);
    try {
      const isCommence = await this.questionnaire.commencer();
      if (!isCommence) return;
      this.app.tag.click({
        name: 'remplir_le_questionnaire',
        chapter1: 'robo-advisor',
        level2: '2',
        type: 'action',
      });
      await this.router.navigateByUrl('/divep/profil/risque/date-naissance');
    } catch {
      this.echec.set(true);
    } finally {
      this.pending.set(false);
    }
  }

  protected suivant() {
    if (!this.provider.raisonProfil()) this.router.navigateByUrl('/divep/proposition');
  }
}
