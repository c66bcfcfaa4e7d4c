import { inject, Injectable } from '@angular/core';
import { LexivoProvider } from '@vek/texts';
import { API_CONFIG } from '@vek/calls';
import { MARK, TemplateService } from '../template/template.service';
import { splitAlerteBody } from './texte-alerte';
import { type Alerte } from './alerte.model';
import { ConfigProvider } from '../config/config.provider';

const TEMPLATES = 'quor-core:m_alertes';

/** Writes alerts out: from their template, filled in with their data. One that says nothing is none. The result is cleaned where it is shown. */
@Injectable({ providedIn: 'root' })
export class AlerteUtilService {
  private readonly lexivo = inject(LexivoProvider);
  private readonly api = inject(API_CONFIG);
  private readonly config = inject(ConfigProvider);
  private readonly template = inject(TemplateService);

  async transformAlertes(alertes: Alerte[]): Promise<Alerte[]> {
    if (!alertes.length) return [];
    await new Promise<void>((resolve) => this.lexivo.loadNamespaces([TEMPLATES], () => resolve()));
    const ecrites = await Promise.all(alertes.map((alerte) => this.transformAlerte(alerte)));
    return ecrites.filter(({ title, body }) => title.trim() || body.trim());
  }

  /** An alert whose template can't be filled in is shown by its bare words, and keeps back none of the others. */
  private async transformAlerte(alerte: Alerte): Promise<Alerte> {
    try {
      return await this.fillIn(alerte);
    } catch (error) {
      console.error(error);
      return { ...alerte, title: bareWords(alerte.title), body: bareWords(alerte.body) };
    }
  }

  private async fillIn(alerte: Alerte): Promise<Alerte> {
    const template = this.lexivo.loadKey(TEMPLATES, `alertes.${alerte.codeMaquetteAlerte}.content`) as
      string | undefined;
    const { title, body } = splitAlerteBody(template ?? alerte.body ?? '', alerte, {
      url: this.api.url,
      idTc: this.config.idTc ?? '',
    });
    const data = readData(alerte.data);
    return {
      ...alerte,
      title: await this.template.compileHtml(title, data),
      body: await this.template.compileHtml(body, { ...data, actionUrl: alerte.actionUrl }),
    };
  }
}

const bareWords = (template?: string | null) => (template ?? '').replace(MARK, '');

/** An alert whose data can't be read is shown without them. */
function readData(data = '{}'): object {
  try {
    return JSON.parse(data) ?? {};
  } catch {
    return {};
  }
}
