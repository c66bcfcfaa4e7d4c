import { Component, computed, inject, signal } from '@angular/core';
import { ConfigState } from '@app/core/config';
import { AppareilService, IndividuDevicesRequest, IndividuDevicesState } from '@app/core/individu';
import { DeviceComponent } from './device-card/device.component';
import { TradComponent } from '@app/shared/texte';
import { Store } from '@ngxs/store';
import { type DeviceUpdate } from '@app/core/individu/individu-devices.service';
import { ChargeComponent } from '@app/shared/page/charge.component';
import { ChangementsService } from '../dossier/changements.service';
import { SuiteChangementComponent } from '../dossier/suite-changement.component';

/** The phones and browsers from which the account was opened. */
@Component({
  selector: 'app-profil-devices',
  imports: [ChargeComponent, DeviceComponent, SuiteChangementComponent, TradComponent],
  providers: [ChangementsService],
  template: `
    <app-suite-changement />
    <p><trad key="profil#ui.page.profil.appareils.texte" /></p>
    <app-charge [charger]="charger"
      ><ng-template>
        @if (connus().length && connus().length < all()!.length) {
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
  /** This device, and those that are trusted. */
  protected readonly connus = computed(() =>
    (this.all() ?? []).filter(({ uuid, terminalDeConfiance }) => terminalDeConfiance || uuid === this.currentDevice()),
  );
  protected readonly devices = computed(() => (this.showAll() || !this.connus().length ? this.all() : this.connus()));

  protected readonly charger = () => this.store.dispatch(new IndividuDevicesRequest());

  protected update(device: DeviceUpdate) {
    this.changements.appliquer(this.appareil.modifier(device));
  }

  protected delete(id: string) {
    this.changements.appliquer(this.appareil.supprimer(id));
  }
}
