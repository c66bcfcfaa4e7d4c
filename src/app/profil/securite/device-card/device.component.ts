import { Component, computed, input, linkedSignal, output } from '@angular/core';
import { type Device } from '@app/core/individu/individu-devices.service';
import { getNomAppareil } from '@app/core/individu/nom-appareil';
import { type Droit } from '@app/core/security';
import { CloneurPermDirective } from '@app/shared/page/cloneur-perm.directive';
import { LexivoDirective, TradComponent, TranslatePipe } from '@app/shared/texte';
import { FormatPipe } from '@app/shared/texte/format.pipe';

/** A device from which the saver has logged in. It tells what the saver decides; the page sends it. */
@Component({
  selector: 'app-device',
  imports: [CloneurPermDirective, FormatPipe, LexivoDirective, TradComponent, TranslatePipe],
  templateUrl: './device.component.html',
  styles: `
    header {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      justify-content: space-between;
      gap: 0 var(--e3);
    }
    .boutons {
      display: flex;
      gap: var(--e3);
    }
  `,
})
export class DeviceComponent {
  protected readonly droits: readonly Droit[] = ['terminaux.modifier'];

  readonly device = input.required<Device>();
  /** The `uuid` of the device that runs the application. */
  readonly currentDevice = input<string>();

  /** Devices are recognised, so that trust changes something. */
  readonly isReconnu = input(true);

  readonly nom = output<{ id: string; nomTerminal: string }>();
  readonly confiance = output<{ id: string; isConfiance: boolean }>();
  readonly supprime = output<string>();

  /** Its browser, or the system of a phone that has the application. It stands for a name that is missing. */
  protected readonly genre = computed(() => {
    const nom = getNomAppareil({ ...this.device(), nomDuTerminal: undefined });
    return `${nom} ${this.device().navigateurVersion ?? ''}`.trim();
  });
  protected readonly isCurrent = computed(() => this.device().uuid === this.currentDevice());
  /** Trust is given from the device itself; it can be withdrawn from anywhere. */
  protected readonly canTrust = computed(
    () => !this.device().terminalBloque && (!!this.device().terminalDeConfiance || this.isCurrent()),
  );
  private readonly tenu = computed(() => this.device().nomDuTerminal);
  /** The name while it is being changed: until the device has another one, so that a change that fails loses nothing. */
  protected readonly saisie = linkedSignal<unknown, string | undefined>({
    source: this.tenu,
    computation: () => undefined,
  });

  protected rename(event: Event) {
    event.preventDefault();
    const nomTerminal = this.saisie()?.trim();
    if (!nomTerminal) return;
    if (nomTerminal === this.tenu()) this.saisie.set(undefined);
    else this.nom.emit({ id: this.device().id, nomTerminal });
  }

  /** The switch shows what the back end holds: it moves once the change is accepted. */
  protected toggle(event: Event) {
    event.preventDefault();
    this.confiance.emit({ id: this.device().id, isConfiance: !this.device().terminalDeConfiance });
  }
}
