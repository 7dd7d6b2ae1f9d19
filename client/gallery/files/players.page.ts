/*
 * Supplies the audio and video players and the file cards with generated media. The pictures are
 * made with the page, while film and sound are made only when asked for and stay undefined until
 * then. A separate signal plays through a failure that comes after a delay.
 */
import { Component, signal } from '@angular/core';

import { FileCardComponent } from '@client/files/message/file-card.component';
import { AudioPlaybackComponent } from '@client/files/players/audio-playback.component';
import { VideoPlaybackComponent } from '@client/files/players/video-playback.component';
import { FileTypes_Excel, FileTypes_PDF } from '@client/ui-kit/icons';

import { sampleFilm, samplePicture, sampleSound } from './sample-media';

const LONG_NAME = 'Minutes of the meeting about the minutes of the last meeting, final, really final (2).pdf';

/** Shows the players and cards that stand for files in a message. */
@Component({
  selector: 'gallery-players',
  imports: [AudioPlaybackComponent, FileCardComponent, VideoPlaybackComponent],
  templateUrl: './players.page.html',
  styleUrls: ['../gallery-page.scss', './players.page.scss'],
})
export class PlayersPage {
  protected readonly icons = { FileTypes_Excel, FileTypes_PDF };
  protected readonly longName = LONG_NAME;
  protected readonly film = signal<string | undefined>(undefined);
  protected readonly sound = signal<string | undefined>(undefined);
  protected readonly hasFailed = signal(false);
  protected readonly shapes = [
    { width: '400px', height: '225px', picture: samplePicture(400, 225) },
    { width: '150px', height: '240px', picture: samplePicture(150, 240) },
    { width: '440px', height: '120px', picture: samplePicture(440, 120) },
  ];
  protected readonly page = samplePicture(300, 400);
  /**
   * An address that can be fetched but holds plain text, so a player given it finds no audio to
   * decode.
   */
  protected readonly noSound = URL.createObjectURL(new Blob(['no sound']));

  /**
   * The signal is set only after the film is complete, so until then its readers keep what they
   * had.
   */
  protected async loadFilm(): Promise<void> {
    this.film.set(await sampleFilm());
  }

  protected loadSound(): void {
    this.sound.set(sampleSound());
  }

  protected fail(): void {
    // Cleared first so that a repeated click goes through the state without failure again; for 600
    // milliseconds nothing has failed, then the signal turns true.
    this.hasFailed.set(false);
    setTimeout(() => this.hasFailed.set(true), 600);
  }
}
