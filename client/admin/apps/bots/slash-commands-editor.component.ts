import { CdkContextMenuTrigger, CdkMenu, CdkMenuItem } from '@angular/cdk/menu';
import { Component, computed, inject, input, signal } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { isFieldValidationError, isSlashCommandConflict } from '@client/core/http/http-errors';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { Delete_Outline, Edit_Outline } from '@client/ui-kit/icons';
import { ListItemComponent } from '@client/ui-kit/list-item/list-item.component';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { MenuFocusDirective } from '@client/ui-kit/menu/menu-focus.directive';
import { NotificationService } from '@client/ui-kit/toast/notification.service';
import { MOST_COMMANDS } from '@common/apps/app-rules';
import { Integration, SlashCommand } from '@common/protocol/org-records';
import { getBotConfiguration } from '@common/protocol/record-questions';

import { AppsFacade } from '../state/apps.facade';
import { conflictText } from '../state/slash-command-conflict';
import { SlashCommandDialogComponent, SlashCommandDialogData } from './slash-command-dialog.component';

/** The commands that a bot answers. */
@Component({
  selector: 'halvio-slash-commands-editor',
  imports: [
    ButtonComponent,
    ButtonNameDirective,
    CdkContextMenuTrigger,
    CdkMenu,
    CdkMenuItem,
    ListItemComponent,
    MatTooltip,
    MenuFocusDirective,
    TooltipIfClippedDirective,
  ],
  templateUrl: './slash-commands-editor.component.html',
  styleUrl: './slash-commands-editor.component.scss',
})
export class SlashCommandsEditorComponent {
  readonly integration = input.required<Integration>();

  private readonly apps = inject(AppsFacade);
  private readonly dialogs = inject(DialogService);
  private readonly notifications = inject(NotificationService);
  protected readonly icons = { Delete_Outline, Edit_Outline };
  protected readonly maxCommands = MOST_COMMANDS;

  protected readonly commands = computed(() => getBotConfiguration(this.integration())?.slashCommands ?? []);
  protected readonly isFull = computed(() => this.commands().length >= MOST_COMMANDS);
  /** The command whose menu is open, or was open last. */
  protected readonly menuCommand = signal<SlashCommand | undefined>(undefined);

  protected aboutOf({ description, usageHint }: SlashCommand): string {
    return [description, usageHint].filter(Boolean).join(' — ');
  }

  protected edit(command?: SlashCommand): void {
    const data: SlashCommandDialogData = {
      integrationId: this.integration().id,
      commands: this.commands(),
      command,
    };
    void this.dialogs.open(SlashCommandDialogComponent, { width: '500px', data });
  }

  protected remove({ command }: SlashCommand): void {
    void this.dialogs.confirm(
      {
        title: 'Remove Command',
        message: `Are you sure you want to remove ${command}?`,
        dangerButton: 'Remove',
      },
      () => void this.sendWithout(command),
    );
  }

  private async sendWithout(command: string): Promise<void> {
    try {
      await this.apps.updateBotConfig(this.integration().id, ({ slashCommands = [] }) => ({
        slashCommands: slashCommands.filter((other) => other.command !== command),
      }));
    } catch (error) {
      if (isSlashCommandConflict(error)) {
        this.notifications.showError('Failed to remove command', `${conflictText(error)}.`);
      } else if (isFieldValidationError(error)) {
        this.notifications.showError(
          'Failed to remove command',
          `${command} could not be removed. Try again.`,
        );
      }
    }
  }
}
