import { Component, computed, inject, signal } from '@angular/core';
import { ConfigState } from '@app/core/config';
import { AppareilService, IndividuDevicesRequest, IndividuDevicesState } from '@app/core/individu';
import { isOuvert, OrganisationEnum, OrganisationRequest, OrganisationState } from '@app/core/organisation';
import { addMonthsToDate, getAujourdhui, getJour } from '@app/core/utils/dates';
import { optionnel } from '@app/core/utils/optionnel';
import { DeviceComponent } from './device-card/device.component';
import { TradComponent } from '@app/shared/texte';
import { Store } from '@ngxs/store';
import { type DeviceUpdate } from '@app/core/individu/individu-devices.service';
import { ChargeComponent } from '@app/shared/page/charge.component';
import { ChangementsService } from '../dossier/changements.service';
import { SuiteChangementComponent } from '../dossier/suite-changement.component';
import { forkJoin } from 'rxjs';

const { ACTIVATION_RECONNAISSANCE_TERMINAUX_ZARV: RECONNAISSANCE } = OrganisationEnum;

/** The phones and browsers from which the account was opened. */
@Component({
  selector: 'app-profil-devices',
  imports: [ChargeComponent, DeviceComponent, SuiteChangementComponent, TradComponent],
  providers: [ChangementsService],
  template: `
    <app-suite-changement />
    <p><trad key="profil#ui.page.profil.appareils.texte" /></p>
    <app-charge [load]="load"
      ><ng-template>
        @if (utiles().length && utiles().length < all()!.length) {
          <label class="case">
            <input type="checkbox" [checked]="showAll()" (change)="showAll.set($any($event.target).checked)" />
            <trad key="profil#ui.page.profil.appareils.tout" />
          </label>
        }
        <!-- Changes go one at a time: a button pressed meanwhile would be lost. -->
        <div class="colonne" [inert]="changements.pending()">
          @for (device of devices(); track device.id) {
            <app-device
              [device]="device"
              [currentDevice]="currentDevice()"
              [isReconnu]="isReconnu()"
              (nom)="update($event)"
              (confiance)="update($event)"
              (supprime)="delete($event)"
            />
          } @empty {
            <p><trad key="profil#ui.page.profil.appareils.aucun" /></p>
          }
        </div>
      </ng-template>
    </app-charge>
  `,
  host: { class: 'colonne' },
})
export class AppareilsPageComponent {
  private readonly store = inject(Store);
  private readonly appareil = inject(AppareilService);
  protected readonly changements = inject(ChangementsService);
  private readonly deviceInfo = this.store.selectSignal(ConfigState.deviceInfo);
  protected readonly all = this.store.selectSignal(IndividuDevicesState.devices);

  protected readonly currentDevice = computed(() => this.deviceInfo()?.uuid);
  protected readonly showAll = signal(false);
  /** This device, those that are trusted, and all that were used of late: one of them may be a stranger's. */
  protected readonly utiles = computed(() => {
    const ilYAUnAn = getJour(addMonthsToDate(getAujourdhui(), -12));
    return (this.all() ?? []).filter(
      ({ uuid, terminalDeConfiance, lastSuccessDate = ilYAUnAn }) =>
        terminalDeConfiance || uuid === this.currentDevice() || lastSuccessDate >= ilYAUnAn,
    );
  });
  protected readonly devices = computed(() => (this.showAll() || !this.utiles().length ? this.all() : this.utiles()));

  private readonly reconnaissance = this.store.selectSignal(OrganisationState.getParamOrga(RECONNAISSANCE));
  protected readonly isReconnu = computed(() => isOuvert(this.reconnaissance()));

  protected readonly load = () =>
    forkJoin([
      this.store.dispatch(new IndividuDevicesRequest()),
      optionnel(this.store.dispatch(new OrganisationRequest(RECONNAISSANCE))),
    ]);

  protected update(device: DeviceUpdate) {
    this.changements.appliquer(this.appareil.modifier(device));
  }

  protected delete(id: string) {
    this.changements.appliquer(this.appareil.supprimer(id));
  }
}
