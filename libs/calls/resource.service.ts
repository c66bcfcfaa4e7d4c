import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { type Observable, switchMap } from 'rxjs';
import { API_CONFIG, path } from './api-config';

export interface Logo {
  mimeType: string;
  /** Base64. */
  content: string;
}

/** Logos and raw files of the back end. */
@Injectable({ providedIn: 'root' })
export class ResourceService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  getLogoEntreprise(idEntreprise: string) {
    return this.http.get<Logo>(this.api.url + path`/public/resource/logo/${idEntreprise}/ENTREPRISE`);
  }

  /** Where a file is to be read: the back end may name it by its path alone, and be another site. */
  getAddress(url: string): string {
    return url.startsWith('http') ? url : this.api.url + url;
  }

  /** The file as a data URL, which a page can show as an image. */
  getBlobResource(url: string): Observable<string> {
    return this.http.get(this.getAddress(url), { responseType: 'blob' }).pipe(switchMap(readAsDataUrl));
  }
}

export function readAsDataUrl(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(file);
  });
}
