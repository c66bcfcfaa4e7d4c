import { inject, Injectable, Pipe, type PipeTransform } from '@angular/core';
import { type BaseJuridique } from '@app/core/juridique';
import { TranslatePipe } from './translate.pipe';

/** A case of early release. The law adds some before there is a text for them: these have the name that the back end gives. */
@Injectable({ providedIn: 'root' })
@Pipe({ name: 'nomCas', pure: false })
export class NomCasPipe implements PipeTransform {
  private readonly translate = inject(TranslatePipe);

  transform(cas?: Pick<BaseJuridique, 'codeSousMotif' | 'nomSousMotif'>): string {
    if (!cas) return '';
    return this.translate.transform(`quor-core:base-juridique#casdeblocage.name.${cas.codeSousMotif}`, {
      defaultValue: cas.nomSousMotif,
    });
  }
}
