/*
 * Shows one app's settings and runs the commands on it. The computed signals derive what kind of
 * app it is and its state from the `integration` input. Each command goes through `run`, which
 * holds a single `deed` at a time and drops a call made while another is running. Commands that
 * break something in use ask in a dialog first and reach `run` from its callback. The requests
 * themselves are made by `AppsFacade`.
 */
import { Component, computed, inject, input, output, signal } from '@angular/core';

import { OauthFlowService } from '@client/core/window/oauth-flow.service';
import { ExplainedButtonComponent } from '@client/ui-kit/button/explained-button.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { Integration } from '@common/protocol/org-records';

import { BotSettingsComponent } from '../bots/bot-settings.component';
import { BotUserSettingsComponent } from '../bots/bot-user-settings.component';
import { TokenDialogs } from '../credentials/token-dialogs';
import { AppsFacade } from '../state/apps.facade';
import { GiphySettingsComponent } from './giphy-settings.component';

/**
 * Enabling and disabling share 'switch', since they are two directions of one control.
 */
type Deed = 'install' | 'switch' | 'regenerate' | 'remove';

/** What admins set for one app, and how they renew, pause and remove it. */
@Component({
  selector: 'halvio-integration-settings',
  imports: [BotSettingsComponent, BotUserSettingsComponent, ExplainedButtonComponent, GiphySettingsComponent],
  templateUrl: './integration-settings.component.html',
  styleUrl: './integration-settings.component.scss',
})
export class IntegrationSettingsComponent {
  readonly integration = input.required<Integration>();
  readonly rightSideBuffer = input.required<number>();
  readonly integrationDeleted = output();

  private readonly apps = inject(AppsFacade);
  private readonly dialogs = inject(DialogService);
  private readonly credentials = inject(TokenDialogs);
  private readonly oauth = inject(OauthFlowService);

  /** The command that is running. There is only one at a time. */
  protected readonly deed = signal<Deed | undefined>(undefined);

  /**
   * These follow the input, so a new `integration` value updates them without any call from here.
   */
  protected readonly isBot = computed(() => this.integration().type === 'Bot');
  protected readonly isOAuthApp = computed(() => this.integration().type === 'OAuthApp');
  protected readonly isPending = computed(() => this.integration().status === 'PendingInstall');
  protected readonly isEnabled = computed(() => this.integration().status === 'Enabled');
  /**
   * An OAuth app falls outside this, so of the three types named here only bots and incoming
   * webhooks count.
   */
  protected readonly hasToken = computed(() => this.isBot() || this.integration().type === 'IncomingWebhook');
  /**
   * A null, undefined or empty catalog id all make the app a custom one.
   */
  protected readonly isCustom = computed(() => !this.integration().catalogEntryId);
  /**
   * A missing count reads as 0 and takes the plural: "0 people have connected…", while 1 gives "1
   * person has connected…".
   */
  protected readonly connections = computed(() => {
    const count = this.integration().connectionCount ?? 0;
    return `${count} ${count === 1 ? 'person has' : 'people have'} connected their account to this app.`;
  });

  protected install(): void {
    // The address comes from the service, so navigation waits for it. If the request fails,
    // `navigateTo` isn't reached and `run` ends the deed.
    void this.run('install', async (id) => this.oauth.navigateTo(await this.apps.installIntegration(id)));
  }

  protected reinstall(): void {
    const { name } = this.integration();
    void this.dialogs.confirm(
      {
        title: 'Reinstall App',
        message: `Reinstalling ${name} will invalidate its current credentials. The app will stop working for everyone in your organization until installation completes.`,
        dangerButton: 'Reinstall',
      },
      () => this.install(),
    );
  }

  protected enable(): void {
    void this.run('switch', (id) => this.apps.updateIntegration(id, { status: 'Enabled' }));
  }

  protected disable(): void {
    const { name } = this.integration();
    void this.dialogs.confirm(
      {
        title: 'Disable App',
        message: `Are you sure you want to disable ${name}?`,
        dangerButton: 'Disable',
      },
      () => void this.run('switch', (id) => this.apps.updateIntegration(id, { status: 'Disabled' })),
    );
  }

  protected regenerate(): void {
    // A bot has a signing secret besides its token, so its texts speak of credentials. Other apps
    // are asked about the token alone.
    void this.dialogs.confirm(
      {
        title: this.isBot() ? 'Regenerate Credentials' : 'Regenerate Token',
        message: this.isBot()
          ? 'Are you sure you want to regenerate the credentials? A new token and signing secret will be generated, and the current ones will stop working immediately.'
          : 'Are you sure you want to regenerate the token? External systems using the current token will need to be updated. Webhook URLs will not change.',
        dangerButton: 'Regenerate',
      },
      () =>
        void this.run('regenerate', async (id) => {
          // The facade gives undefined while an earlier request for the same app is under way. Its
          // guard is kept per app id, whereas `deed` belongs to this component instance. There is
          // nothing to show then.
          const credentials = await this.apps.regenerateToken(id);
          if (credentials) {
            this.credentials.show({ ...credentials, isRegeneration: true });
          }
        }),
    );
  }

  protected remove(): void {
    const { name } = this.integration();
    void this.dialogs.confirm(
      {
        title: 'Remove App',
        message: `Are you sure you want to remove ${name}? This action cannot be undone.`,
        dangerButton: 'Remove',
      },
      () =>
        void this.run('remove', async (id) => {
          // The parent is told only after the service has deleted the app. A failure jumps to the
          // catch in `run`, so the event isn't emitted for an app that still exists.
          await this.apps.deleteIntegration(id);
          this.integrationDeleted.emit();
        }),
    );
  }

  /**
   * Because rejections end here, callers can drop the promise with `void` and cause no unhandled
   * rejection. `work` may return a promise or a plain value, as `await` takes both.
   */
  private async run(deed: Deed, work: (id: string) => unknown): Promise<void> {
    if (this.deed()) {
      return;
    }
    // Set before the first `await`, so a second click in the meantime already finds it.
    this.deed.set(deed);
    try {
      await work(this.integration().id);
    } catch {
      // A toast has told why, and everything is as it was.
    } finally {
      // Runs after success and failure alike. Without it, one failed command would block all later
      // ones.
      this.deed.set(undefined);
    }
  }
}
