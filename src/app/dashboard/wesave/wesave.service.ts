import { inject, Injectable } from '@angular/core';
import { IndividuWesaveService } from './individu-wesave.service';
import { firstValueFrom } from 'rxjs';
import { AppProvider } from '@app/core/app/app.provider';
import { NavigationService } from '@app/core/app/navigation.service';
import { ConfigProvider } from '@app/core/config/config.provider';

const WINDOW = 'wesave';

/** Takes the saver to the account-aggregation partner. */
@Injectable({ providedIn: 'root' })
export class WesaveService {
  private readonly app = inject(AppProvider);
  private readonly wesave = inject(IndividuWesaveService);
  private readonly config = inject(ConfigProvider);
  private readonly navigation = inject(NavigationService);

  /**
   * Called in the click itself, or the browser refuses the window, which goes again when `consentir` does not come true.
   * The token is posted: an address would show it.
   */
  async gotoWesave(consentir: () => Promise<boolean> = async () => true): Promise<boolean> {
    const opened = this.navigation.openWindow(WINDOW);
    try {
      if (await consentir()) {
        const { token } = await firstValueFrom(this.wesave.getSsoToken());
        postTo(this.config.wesaveUrl ?? '', token);
        return true;
      }
    } catch {
      this.app.showSnackBar({});
    }
    opened?.close();
    return false;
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
