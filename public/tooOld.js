// Tells the user that the browser is too old for the application. Written in old JavaScript, which such browsers read.
addEventListener('error', function (event) {
  var splash = document.getElementById('splash')
  if (splash && /SyntaxError/.test(event.message))
    splash.textContent = '这个浏览器太旧，打不开本应用：请换用最新版的 Chrome 或 Safari 打开。'
})
