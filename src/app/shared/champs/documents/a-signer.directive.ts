import { computed, Directive, input, type OnDestroy, type OnInit, resource, signal } from '@angular/core';
import { isOuvertRecemment, noterOuverture } from '@app/core/documents/ouvertures';

const montres = signal<readonly ASignerDirective[]>([]);
/** A form on the page comes first: what is signed can be added only then. */
export const isFormulaireAOuvrir = computed(() => montres().some((formulaire) => !formulaire.isOuvert()));

/**
 * Opens a form that the saver prints and signs, named by its address or its id: `<a class="bouton" [appASigner]="lien"
 * [href]="lien">`. It is the strong button until it was opened on this device. Without a name it need not be signed any more.
 */
@Directive({
  selector: '[appASigner]',
  host: { '[class]': "'bouton--' + (isOuvert() ? 'clair' : 'fort')", '(click)': 'noter()' },
})
export class ASignerDirective implements OnInit, OnDestroy {
  readonly appASigner = input.required<string>();
  private readonly ouverture = resource({
    params: this.appASigner,
    loader: ({ params }) => isOuvertRecemment(params),
  });
  readonly isOuvert = computed(() => !this.appASigner() || !!this.ouverture.value());

  ngOnInit() {
    montres.update((tous) => [...tous, this]);
  }

  ngOnDestroy() {
    montres.update((tous) => tous.filter((un) => un !== this));
  }

  protected noter() {
    this.ouverture.set(true);
    void noterOuverture(this.appASigner());
  }
}
