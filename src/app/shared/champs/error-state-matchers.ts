import { type AbstractControl, type FormGroupDirective, type NgForm } from '@angular/forms';
import { type ErrorStateMatcher } from '@angular/material/core';

/** Shows an error once the saver has changed or left the field, or sent the form. */
export class MyErrorStateMatcher implements ErrorStateMatcher {
  isErrorState(control: AbstractControl | null, form: FormGroupDirective | NgForm | null): boolean {
    return !!control?.invalid && (control.dirty || control.touched || !!form?.submitted);
  }
}

/** Shows an error at once, also of a value that the saver did not type. */
export class CustomErrorStateMatcher implements ErrorStateMatcher {
  isErrorState(control: AbstractControl | null): boolean {
    return !!control?.invalid;
  }
}
