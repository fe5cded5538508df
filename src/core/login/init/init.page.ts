import { Component } from '@angular/core';

/** The first page: it waits for the start-up handlers and chooses the first real screen. */
@Component({
  selector: 'page-core-login-init',
  template: 'Hello',
})
export class CoreLoginInitPage {}
