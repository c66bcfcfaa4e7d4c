import { Component, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { map } from 'rxjs';
import { JustificatifsComponent } from './justificatifs.component';

/** The request that the address names. */
@Component({
  selector: 'app-page-justificatifs',
  imports: [JustificatifsComponent],
  // Each request has a page of its own.
  template: `@for (reference of references(); track reference) {
    <app-justificatifs [reference]="reference" />
  }`,
})
export class PageJustificatifsComponent {
  protected readonly references = toSignal(
    inject(ActivatedRoute).queryParamMap.pipe(map((parametres) => [parametres.get('reference') ?? ''])),
    { requireSync: true },
  );
}
