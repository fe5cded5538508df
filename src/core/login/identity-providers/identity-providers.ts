/*
 * Reduces a site's public configuration to the identity providers that can be offered, and draws a
 * list of them as buttons. The component doesn't filter what it gets and starts no sign-in: a tap
 * only emits the provider, and the parent decides what follows.
 */
import { Component, input, output } from '@angular/core';
import type { IdentityProvider, PublicConfig } from '@contract/site';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';

export function getValidIdentityProviders(config?: PublicConfig): IdentityProvider[] {
  // No configuration gives an empty list, so callers need no check for undefined. Null entries and
  // those without an id or name drop out, since the template tracks rows by id and labels them by
  // name.
  return config?.identityproviders.filter((provider) => provider?.id && provider.name) ?? [];
}

/** The other places where the site lets its users sign in. */
@Component({
  selector: 'core-login-identity-providers',
  imports: [CoreTranslatePipe],
  template: `
    @if (providers().length) {
      <h2>{{ 'core.login.potentialidps' | translate }}</h2>
      <div class="core-group">
        @for (provider of providers(); track provider.id) {
          <button type="button" class="core-row" [title]="provider.name" (click)="chosen.emit(provider)">
            <img [src]="provider.iconurl" alt="" />
            <span class="core-row-text">{{ provider.name }}</span>
          </button>
        }
      </div>
    }
  `,
  styles: `
    h2 {
      margin-bottom: var(--space-2);
      font-size: var(--text-small);
    }
    img {
      width: 1.5rem;
      height: 1.5rem;
      border-radius: 0;
    }
    .core-group {
      margin: 0;
    }
  `,
})
export class CoreLoginIdentityProviders {
  readonly providers = input.required<readonly IdentityProvider[]>();
  readonly chosen = output<IdentityProvider>();
}
