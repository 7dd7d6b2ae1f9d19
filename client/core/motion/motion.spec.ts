import { Component, input } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { WindowToken } from '../environment/window-token';
import { LoggerService } from '../logging/logger.service';
import { AnimatedImageComponent } from './animated-image.component';
import { isGifSource } from './animated-image-player';
import { LoopLimitDirective } from './loop-limit.directive';
import { ReducedMotionFacade } from './reduced-motion.facade';

@Component({
  imports: [LoopLimitDirective],
  template: '<video [halvioLoopLimit]="limit()"></video>',
})
class VideoHost {
  readonly limit = input<unknown>(3);
}

describe('reduced motion', () => {
  beforeEach(() => {
    const query = { matches: false, addEventListener: vi.fn(), removeEventListener: vi.fn() };
    TestBed.configureTestingModule({
      providers: [
        { provide: WindowToken, useValue: { matchMedia: () => query } },
        { provide: LoggerService, useValue: { warn: vi.fn(), error: vi.fn() } },
      ],
    });
  });

  it.each([
    ['/cat.GIF?size=2#top', undefined, true],
    ['/cat.gif.png', undefined, false],
    ['/files/7?name=cat.gif', undefined, false],
    ['data:image/gif;base64,R0lG', undefined, true],
    ['/files/7', 'IMAGE/GIF', true],
    [undefined, undefined, false],
  ])('knows whether %s with type %s is a GIF', (url, mimeType, expected) => {
    expect(isGifSource(url, mimeType)).toBe(expected);
  });

  it.each([
    [3, 2],
    ['0', 2],
    [0, 0],
    [1, 0],
  ])('repeats a video with the limit %j %i times', (limit, repeats) => {
    const fixture = TestBed.createComponent(VideoHost);
    fixture.componentRef.setInput('limit', limit);
    fixture.detectChanges();
    const video = fixture.nativeElement.querySelector('video') as HTMLVideoElement;
    const play = vi.spyOn(video, 'play').mockResolvedValue();
    expect(video.loop).toBe(true);

    TestBed.inject(ReducedMotionFacade).setUserSetting(true);
    TestBed.tick();
    expect(video.loop).toBe(false);
    for (let end = 0; end < 5; end++) {
      video.dispatchEvent(new Event('ended'));
    }
    expect(play).toHaveBeenCalledTimes(repeats);
  });

  it('puts an animated image on a canvas, and back when it can’t be drawn', async () => {
    const fixture = TestBed.createComponent(AnimatedImageComponent);
    fixture.componentRef.setInput('src', 'data:image/gif;base64,broken');
    fixture.componentRef.setInput('alt', 'A cat');
    fixture.detectChanges();
    const page = fixture.nativeElement as HTMLElement;
    expect(page.querySelector('img')?.alt).toBe('A cat');

    const images: HTMLImageElement[] = [];
    vi.stubGlobal('Image', function () {
      images.push(document.createElement('img'));
      return images.at(-1);
    });
    TestBed.inject(ReducedMotionFacade).setUserSetting(true);
    fixture.detectChanges();
    expect(page.querySelector('canvas')?.getAttribute('aria-label')).toBe('A cat');
    images[0]?.dispatchEvent(new Event('error'));
    await vi.waitFor(() => {
      fixture.detectChanges();
      expect(page.querySelector('img')).not.toBeNull();
    });
    vi.unstubAllGlobals();
  });
});
