import { HttpClient } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { type Observable } from 'rxjs';
import { API_CONFIG, path, runsOn, toList } from '@vek/calls';

/** A browser or a phone from which the saver has logged in. */
export interface Device {
  id: string;
  uuid: string;
  nomDuTerminal?: string;
  navigateur?: string;
  navigateurVersion?: string;
  platform?: string;
  osVersion?: string;
  /** Absent while the saver has not been asked. */
  terminalDeConfiance?: boolean;
  terminalBloque?: boolean;
  biometrics?: boolean;
  lastSuccessDate?: string;
}

/** The fields that change. */
export interface DeviceUpdate {
  id: string;
  nomTerminal?: string;
  isConfiance?: boolean;
  biometrics?: boolean;
  navigateurVersion?: string;
  /** The identifier that the device had, sent with the one that it has now. */
  oldUuid?: string;
  uuid?: string;
}

const MOST = 500;

@Injectable({ providedIn: 'root' })
export class IndividuDevicesService {
  private readonly http = inject(HttpClient);
  private readonly api = inject(API_CONFIG);

  getDevices() {
    return this.http
      .get<{ devicesUserDto?: Device[] }>(`${this.api.url}/api/individu/devices`, {
        params: { limit: MOST },
        context: runsOn(),
      })
      .pipe(toList('devicesUserDto'));
  }

  updateDevice(device: DeviceUpdate) {
    return this.http.put<Device>(this.api.url + path`/api/individu/devices/${device.id}`, device);
  }

  deleteDevice(id: string): Observable<unknown> {
    return this.http.delete(this.api.url + path`/api/individu/devices/${id}`);
  }
}
