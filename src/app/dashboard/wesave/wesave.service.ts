import { inject, Injectable } from '@angular/core';
import { IndividuWesaveService } from './individu-wesave.service';
import { type Observable, tap } from 'rxjs';
import { NavigationService } from '@app/core/app/navigation.service';
import { ConfigProvider } from '@app/core/config/config.provider';

const WINDOW = 'wesave';

/** Takes the saver to the account-aggregation partner. */
@Injectable({ providedIn: 'root' })
export class WesaveService {
  private readonly wesave = inject(IndividuWesaveService);
  private readonly config = inject(ConfigProvider);
  private readonly navigation = inject(NavigationService);

  /** Called in the click itself, or the browser refuses the window. The token is posted: an address would show it. */
  gotoWesave(): Observable<unknown> {
    const opened = this.navigation.openWindow(WINDOW);
    return this.wesave
      .getSsoToken()
      .pipe(tap({ next: ({ token }) => postTo(this.config.wesaveUrl ?? '', token), error: () => opened?.close() }));
  }
}

function postTo(url: string, token: string) {
  if (!url.startsWith('https://')) throw new Error('A token needs a secure address');
  const form = document.createElement('form');
  Object.assign(form, { id: 'wesaveTemp', action: url, method: 'POST', target: WINDOW, hidden: true });
  const field = document.createElement('input');
  Object.assign(field, { type: 'hidden', name: 'token', value: token });
  form.append(field);
  document.body.append(form);
  form.submit();
  form.remove();
}
