import {
  afterNextRender,
  Component,
  computed,
  effect,
  type ElementRef,
  inject,
  Injector,
  type OnInit,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, type ParamMap, Router } from '@angular/router';
import { Capacitor } from '@capacitor/core';
import { type InfoTrafic } from '@app/core/app/app.model';
import { AppState } from '@app/core/app/app.state';
import { IdentityService } from '@app/core/biometrie';
import { AuthState } from '@app/core/security';
import { lireIdentifiant } from '@app/core/utils/chiffres';
import { Dialogs } from '@app/shared/dialog/dialogs';
import { TradComponent } from '@app/shared/texte';
import { TraficComponent } from '@app/shared/page/trafic.component';
import { Store } from '@ngxs/store';
import { ConnexionFrameComponent } from '../frame/connexion-frame.component';
import { BiometricUnlockComponent } from './biometric-unlock.component';
import { AppProvider } from '@app/core/app/app.provider';
import { ConnexionProvider } from '../connexion.provider';

const UPDATE: InfoTrafic = {
  title: 'ui.component.trafic_info.app_update.title',
  body: 'ui.component.trafic_info.app_update.body',
  key: true,
};

/** The first login page: who is there? */
@Component({
  selector: 'app-connexion-login',
  imports: [BiometricUnlockComponent, ConnexionFrameComponent, TradComponent, TraficComponent],
  templateUrl: './connexion-login.component.html',
})
export class ConnexionLoginComponent implements OnInit {
  private readonly provider = inject(ConnexionProvider);
  private readonly app = inject(AppProvider);
  private readonly identity = inject(IdentityService);
  private readonly dialogs = inject(Dialogs);
  private readonly route = inject(ActivatedRoute);

  protected readonly infoTrafic = this.provider.infoTrafic;
  private readonly store = inject(Store);
  /** The session ended without the saver's doing: the page that was open waits for its saver. */
  protected readonly isExpired = !!this.store.selectSnapshot(AppState.redirectMarque);
  protected readonly isVenuDAilleurs = this.store.selectSnapshot(AuthState.isVenuDAilleurs);
  /** The page that waits tells what became of a payment. */
  protected readonly isPaiement = inject(Router)
    .parseUrl(this.app.redirectUrl ?? '')
    .queryParamMap.has('status');
  /** Of a version that works no more, the frame tells. */
  protected readonly appUpdate = computed(() => (this.app.version() === 'ancienne' ? UPDATE : undefined));
  /** Who comes back to it finds what was given. */
  protected readonly identifiant = signal(this.provider.login);
  /** Most sites want that one. */
  protected readonly isEmail = computed(() => this.identifiant().includes('@'));
  protected readonly isPhone = Capacitor.isNativePlatform();
  /** After a logout the phone does not ask for biometrics by itself. */
  protected readonly asksBiometrics = !this.route.snapshot.queryParamMap.has('logout');

  private readonly champ = viewChild<ElementRef<HTMLInputElement>>('champ');

  constructor() {
    const injector = inject(Injector);
    effect(() => {
      const champ = this.champ()?.nativeElement;
      if (champ) untracked(() => afterNextRender(() => this.reprendre(champ), { injector }));
    });
    // A phone may follow a link to this page while it is open.
    this.route.queryParamMap.pipe(takeUntilDestroyed()).subscribe((query) => this.lire(query));
  }

  /** Goes on with what was typed before the application was there: at once, so that no key falls between the fields. */
  private reprendre(champ: HTMLInputElement) {
    const premier = document.getElementById('premier');
    const tape = premier?.querySelector('input');
    if (!premier || !tape) return;
    const isFocused = premier.hasAttribute('data-actif');
    const [debut, fin] = [tape.selectionStart, tape.selectionEnd];
    premier.remove();
    if (tape.value) this.identifiant.set((champ.value = tape.value));
    if (isFocused) {
      champ.focus();
      champ.setSelectionRange(debut, fin);
    }
    if (premier.hasAttribute('data-envoye')) this.envoyer();
  }

  async ngOnInit() {
    this.app.loading.set(false);
    this.app.setTc_vars({ name: 'formulaire_identifiant', chapter1: 'connexion', level2: 3 });
    await this.identity.lockOut();
  }

  private async lire(query: ParamMap) {
    const token = query.get('token');
    this.provider.enableCaptcha(query.get('disableCaptcha') !== 'true');
    if (query.get('help') === 'true') this.help();

    const connu = await this.provider.getStorageLogin().catch(() => '');
    // A login that was typed meanwhile stays.
    const nommer = (login: string) => this.identifiant.update((typed) => (typed && typed !== connu ? typed : login));
    // Until it is known whom the link names, nobody is named: the phone asks for the finger of who stands there.
    if (token) nommer('');
    const porte = token && (await this.provider.getBenifyLogin(token));
    // The token has served: who comes back to this page finds the identifier.
    if (porte) this.provider.login ||= porte;
    nommer(porte || connu);
  }

  protected onSubmit(event: Event) {
    event.preventDefault();
    this.envoyer();
  }

  private envoyer() {
    const login = lireIdentifiant(this.identifiant());
    if (!login || this.isEmail()) return;
    if (!/^\d+$/.test(login)) this.app.setTc_vars({ name: 'saisie_cloneur', chapter1: 'connexion', level2: 3 });
    this.provider.login = login;
    this.app.navigate(['/connexion/password']);
  }

  protected async help() {
    this.app.setTc_vars({ name: 'informations', chapter1: 'id_oublie', level2: 3 });
    await this.dialogs.open(
      import('./forget-login-dialog.component').then((m) => m.ForgetLoginDialogComponent),
      { data: this.provider },
    );
  }
}
