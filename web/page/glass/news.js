// Lines that say what has just happened, gone after a while.
import { on } from '../line.js'
import { fill } from '../text.js'

const STAY = 5000
const MOST = 3
const news = document.getElementById('news')
export const tell = text => {
  const line = fill(document.createElement('div'), text)
  news.append(line)
  while (news.childElementCount > MOST) news.firstChild.remove()
  setTimeout(() => line.remove(), STAY)
}
on('notices', notices => notices.forEach(tell))
